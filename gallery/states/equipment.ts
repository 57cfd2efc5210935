/*
 * Builds the states of the equipment page and its windows: a `role` function prepares the hero on
 * the dev server, then the page's view model is driven as a player would. `equipmentIn` waits
 * until the page inside the main screen can be managed, and the `act` given to `state` runs on it.
 * Such a state counts as reached once more views are open than before the act. The strengthening
 * results and the power change bring their own `opened`, which waits for a particular node
 * instead.
 */
import { STRENGTH_ADVERTISEMENT } from '../../devserver/advertisements';
import { addResource } from '../../devserver/goods';
import { addPiece, type Piece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { ResourceId } from '../../src/core/config/constants';
import { Context } from '../../src/core/serviceContainer';
import { EquipmentStrengthView } from '../../src/equipment/screens/equipmentStrengthView';
import { EquipmentView } from '../../src/equipment/screens/equipmentView';
import type { EquipmentViewModel } from '../../src/equipment/screens/equipmentViewModel';
import type { ScreenName } from '../../src/startup/screens';
import type { ViewBase } from '../../src/ui/views/viewBase';
import { ViewService } from '../../src/ui/views/viewService';
import { ViewType } from '../../src/ui/views/viewTypes';
import { TransientBanner } from '../../src/ui/widgets/transientBanner';
import type { NamedState, States } from '../states';
import { pageIn, until } from '../until';

/** Worn pieces by slot table, with their quality and level. */
const WORN: readonly (readonly [slot: number, quality: number, level: number])[] = [
  [1, 4, 7],
  [2, 5, 9],
  [3, 4, 7],
  [4, 5, 6],
  [6, 3, 4],
  [7, 3, 4],
];
/**
 * Qualities of the pieces that are not worn. The position matters as well, because `equipped`
 * derives slot, level and lock from it, so inserting or moving an entry changes the pieces after
 * it.
 */
const BAG = [8, 7, 6, 5, 4, 4, 4, 4, 4, 3, 3, 3, 3, 3, 2, 2, 2, 2, 1, 1, 1];

/** A hero in the middle of the game, with something of everything in the bag. */
function equipped(role: Role): void {
  const { equipment, game } = role;
  role.profile.level = 36;
  role.goods.resources.set(101, 126400).set(102, 1380).set(200, 5200);
  // Opens the strengthening.
  role.stages.progress.set(1004, { best: 10000, claimed: 0 });
  // The old pieces go first, so that the bag holds just what WORN and BAG describe.
  equipment.pieces.clear();
  const add = (piece: Piece, level = 0) => {
    piece.strength = level;
    return addPiece(role, piece);
  };
  // WORN has no entry for slot 5, so six ids are worn.
  equipment.worn = WORN.map(([slot, quality, level]) => add(randomPiece(game, quality, slot), level).id);
  for (const [at, quality] of BAG.entries()) {
    // Slots run from 1 to 7 and start over, and every third piece has its own quality as its
    // level. Position 0 gives slot 1, quality 8, level 8; position 7 gives slot 1 again, with
    // quality 4 and level 0.
    const piece = add(randomPiece(game, quality, (at % 7) + 1), at % 3 === 0 ? quality : 0);
    // Only the fifth piece is locked, the one of quality 4 in slot 5.
    piece.locked = at === 4;
  }
  addResource(role, ResourceId.IronOre, 4200);
}

/** The equipment page in the main screen, once it shows the player's things. */
const equipmentIn = (main: ViewBase) => pageIn(main, EquipmentView, ({ state }) => state.value.canManage);

/** With an act, the state is what its last window shows. */
const state = (
  shows: ScreenName,
  act?: (page: EquipmentViewModel) => void,
  role: NamedState['role'] = equipped,
): NamedState => ({
  screen: 'MainUI',
  shows,
  role,
  param: { entry: 'equipment' },
  async opened(main) {
    const page = await equipmentIn(main);
    if (!act) return;
    const views = Context.getService(ViewService)!;
    // Counted before the act. A window that opens at once would otherwise be in the number
    // already, and the wait below, which has no time limit, would not end.
    const before = views.getOpenViews().length;
    act(page);
    await until(() => views.getOpenViews().length > before);
  },
});

/**
 * Without a slot the first listed item will do. If nothing matches, this throws, so the role needs
 * a suitable piece in the list.
 */
const first = (page: EquipmentViewModel, slot?: string) =>
  page.state.value.items.find(({ item }) => !slot || item!.slot === slot)!.item!.id;

/** Strengthens the weapon in hand and waits for the words about it. */
const strengthened = (role?: NamedState['role']): NamedState => ({
  ...state('EquipmentStrengthUI', undefined, role),
  // Replaces the `opened` that the spread brought along, so it has to fetch the page itself. A
  // missing `role` reaches `state` as undefined and becomes `equipped` there.
  async opened(main) {
    const page = await equipmentIn(main);
    page.showStrength(worn(page));
    const layer = Context.getService(ViewService)!.getLayerNode(ViewType.POPUP);
    // The window must be there before strengthening starts, since this state is about the window
    // together with the banner.
    await until(() => layer.getComponentInChildren(EquipmentStrengthView));
    page.strengthen();
    // A banner that exists but is hidden does not count, hence the look at `active`.
    await until(() => layer.getComponentInChildren(TransientBanner)?.node.active);
  },
});

/**
 * Level and resources stay as they were; only the pieces, worn or not, are taken away.
 */
function bare({ equipment }: Role): void {
  equipment.pieces.clear();
  equipment.worn = [];
}

/**
 * Needs a piece in the first slot. It stands below `strengthened`, which is fine because the call
 * happens only when a state is opened.
 */
const worn = (page: EquipmentViewModel) => page.state.value.slots[0]!.item!.id;

export const states: States = {
  equipment: state('EquipmentInventoryUI'),
  'equipment-empty': state('EquipmentInventoryUI', undefined, bare),
  'equipment-busy': {
    ...state('EquipmentDetailUI', (page) => {
      page.showItem(first(page, 'weapon'));
      page.perform('wear');
    }),
    answers: { equip_wear_or_take_off: { silent: true } },
  },
  'equipment-detail': state('EquipmentDetailUI', (page) => page.showItem(first(page, 'weapon'))),
  'equipment-worn': state('EquipmentDetailUI', (page) => page.showSlot('ring')),
  compose: state('EquipmentComposeUI', (page) => {
    page.showCompose();
    page.perform('fill');
  }),
  'compose-empty': state('EquipmentComposeUI', (page) => page.showCompose(), bare),
  'compose-qualities': state('EquipmentComposeUI', (page) => {
    page.showCompose();
    page.toggleQualityList();
  }),
  strengthen: state('EquipmentStrengthUI', (page) => page.showStrength(worn(page))),
  'strengthen-result': strengthened(),
  'strengthen-failure': strengthened((role) => {
    equipped(role);
    // Pinned only after `equipped`, which hands the same game to `randomPiece`. From here on each
    // draw gives 0.9999, close to the upper end of the usual range from 0 to below 1.
    role.game.random = () => 0.9999;
  }),
  'strengthen-busy': {
    ...state('EquipmentStrengthUI', (page) => {
      page.showStrength(worn(page));
      page.strengthen();
    }),
    answers: { equip_strength: { silent: true } },
  },
  'strengthen-diamond': state(
    'EquipmentStrengthUI',
    (page) => page.showStrength(worn(page)),
    (role) => {
      equipped(role);
      role.advertisements.watched.set(STRENGTH_ADVERTISEMENT, 5);
    },
  ),
  'strengthen-max': state(
    'EquipmentStrengthUI',
    (page) => page.showStrength(worn(page)),
    (role) => {
      equipped(role);
      // Has to follow `equipped`, which sets levels of its own. Worn pieces and those in the bag
      // are both raised.
      for (const piece of role.equipment.pieces.values()) piece.strength = 30;
    },
  ),
  attributes: state('CharacterAttributesUI', (page) => page.showAttributes()),
  rules: state('Rules', (page) => {
    page.showCompose();
    page.showComposeHelp();
  }),
  'power-change': {
    ...state('EquipmentInventoryUI'),
    async opened(main) {
      const page = await equipmentIn(main);
      page.showItem(first(page, 'weapon'));
      page.perform('wear');
      const layer = Context.getService(ViewService)!.getLayerNode(ViewType.DIALOG);
      // Waits for a node of this name in the dialog layer rather than for a view, so renaming that
      // node would leave the state waiting forever.
      await until(() => layer.child('PowerChange'));
    },
  },
  'equipment-expand': state('CommonTipView', (page) => page.requestExpansion()),
};
