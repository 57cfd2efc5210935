import { addResource } from '../../devserver/goods';
import { addPiece, type Piece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { ResourceId } from '../../src/core/config/constants';
import { EquipmentView } from '../../src/equipment/screens/equipmentView';
import type { EquipmentViewModel } from '../../src/equipment/screens/equipmentViewModel';
import type { ViewBase } from '../../src/ui/views/viewBase';
import type { NamedState, States } from '../states';

/** Worn pieces by slot table, with their quality and level. */
const WORN: readonly (readonly [slot: number, quality: number, level: number])[] = [
  [1, 4, 7],
  [2, 5, 9],
  [3, 4, 7],
  [4, 5, 6],
  [6, 3, 4],
  [7, 3, 4],
];
const BAG = [8, 7, 6, 5, 4, 4, 4, 4, 4, 3, 3, 3, 3, 3, 2, 2, 2, 2, 1, 1, 1];

/** A hero in the middle of the game, with something of everything in the bag. */
function equipped(role: Role): void {
  const { equipment, game } = role;
  role.profile.level = 36;
  equipment.pieces.clear();
  const add = (piece: Piece, level = 0) => {
    piece.strength = level;
    return addPiece(role, piece);
  };
  equipment.worn = WORN.map(([slot, quality, level]) => add(randomPiece(game, quality, slot), level).id);
  for (const [at, quality] of BAG.entries()) {
    const piece = add(randomPiece(game, quality, (at % 7) + 1), at % 3 === 0 ? quality : 0);
    piece.locked = at === 4;
  }
  addResource(role, ResourceId.IronOre, 4200);
}

/** The equipment page in the main screen, once it shows the player's things. */
async function pageIn(main: ViewBase): Promise<EquipmentViewModel> {
  for (;;) {
    const page = main.node.getComponentInChildren(EquipmentView);
    if (page && page.viewModel.state.value.items.length > 0 && page.viewModel.state.value.canManage)
      return page.viewModel;
    await new Promise(requestAnimationFrame);
  }
}

const state = (act: (page: EquipmentViewModel) => void = () => {}): NamedState => ({
  screen: 'MainUI',
  role: equipped,
  param: { entry: 'equipment' },
  opened: async (main) => act(await pageIn(main)),
});

const first = (page: EquipmentViewModel, slot?: string) =>
  page.state.value.items.find(({ item }) => !slot || item!.slot === slot)!.item!.id;

export const states: States = {
  equipment: state(),
  'equipment-detail': state((page) => page.showItem(first(page, 'weapon'))),
  'equipment-worn': state((page) => page.showSlot('ring')),
  compose: state((page) => {
    page.showCompose();
    page.perform('fill');
  }),
  'compose-qualities': state((page) => {
    page.showCompose();
    page.toggleQualityList();
  }),
  strengthen: state((page) => page.showStrength(first(page, 'weapon'))),
  'strengthen-result': state((page) => {
    page.showStrength(first(page, 'weapon'));
    page.strengthen();
  }),
  attributes: state((page) => page.showAttributes()),
  rules: state((page) => {
    page.showCompose();
    page.showComposeHelp();
  }),
  'equipment-expand': state((page) => page.requestExpansion()),
};
