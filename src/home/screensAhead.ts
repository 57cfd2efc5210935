import { type Component, type Undo, whenIdle } from '../engine';
import { ViewKeys } from '../ui/views/viewKeys';
import type { ViewService } from '../ui/views/viewService';
import type { UIKey } from '../ui/views/viewTypes';

/** Everything that a player opens between battles, the pages first. */
export const SCREENS_AHEAD = [
  ViewKeys.EquipmentUI,
  ViewKeys.EquipmentInventoryUI,
  ViewKeys.CampUI,
  ViewKeys.TalentUI,
  ViewKeys.SkillUI,
  ViewKeys.ShopUI,
  ViewKeys.DungeonUI,
  ViewKeys.FightUI,
  ViewKeys.EquipmentDetailUI,
  ViewKeys.SkillDetailUI,
  ViewKeys.RewardPopup,
  ViewKeys.TalentDetailUI,
  ViewKeys.TalentDrawUI,
  ViewKeys.ShopChestUI,
  ViewKeys.ItemDetail,
  ViewKeys.MailListView,
  ViewKeys.SevenDaySign,
  ViewKeys.BattlePass,
  ViewKeys.ActivityList,
  ViewKeys.SettingView,
  ViewKeys.CommonTipView,
  ViewKeys.EquipmentStrengthUI,
  ViewKeys.EquipmentComposeUI,
  ViewKeys.CharacterAttributesUI,
  ViewKeys.Rules,
  ViewKeys.MailDesView,
  ViewKeys.AnnouncementView,
  ViewKeys.ReNameView,
];

/** The guide leads there straight from the first battle, before which there may be no idle moment. */
const GUIDED = [ViewKeys.EquipmentUI, ViewKeys.EquipmentInventoryUI, ViewKeys.EquipmentDetailUI];
/** Seconds until they are loaded, whatever the player does: the first page comes before them. */
const GUIDED_AFTER = 1;

/** Seconds from one to the next, in which the game can do what the player wants. */
const PAUSE = 0.25;
/** So many pauses long nothing is built after a screen was opened or closed: it moves, and then the player moves it. */
const REST = 8;

/**
 * Loads and builds all screens one by one while the player looks at the main screen, and another of each that he has
 * opened: whatever he touches is there at once. `isFree` says whether there is time for it.
 */
export function keepScreensReady(owner: Component, views: ViewService, isFree: () => boolean): void {
  let waiting: readonly UIKey[] = SCREENS_AHEAD;
  let cancel: Undo = () => {};
  let busy = false;
  let rest = 0;
  const prepare = async (key: UIKey) => {
    // One that cannot be loaded now is left to the moment in which it is wanted.
    if (!(await views.makeReady(key))) waiting = waiting.filter((other) => other !== key);
    busy = false;
  };
  owner.scheduleOnce(() => void views.preloadUI(GUIDED), GUIDED_AFTER);
  owner.schedule(() => {
    if (busy || rest-- > 0 || !isFree()) return;
    const next = waiting.find((key) => !views.isReady(key));
    if (!next) return;
    busy = true;
    cancel = whenIdle(() => void prepare(next));
  }, PAUSE);
  owner.own(() => cancel());
  owner.own(
    views.onLifecycle(({ type }) => {
      if (type === 'stack') rest = REST;
    }),
  );
}
