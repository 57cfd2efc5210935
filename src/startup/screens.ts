/*
 * Ties each view key to the code that builds its screen. The table pairs a name with a function
 * that yields the screen's module, and the registration turns each pair into a prefab with two
 * halves. The loading half awaits the module and then its optional preparation; the building half
 * makes the node tree from that result without waiting for anything more.
 */
import type { Node } from '../engine';
import { type Bundle, registerPrefab } from '../engine/assets';
import { ViewKeys } from '../ui/views/viewKeys';
import * as loading from './loading/loadingPrefab';
import * as login from './login/loginPrefab';
import { reloadingWhenLost } from './lostScript';

/** What a screen's prefab module offers: its node tree, built with what `prepare` has loaded before. */
interface ScreenModule {
  /**
   * The parameter is `never` so that modules whose builders expect quite different prepared values
   * all fit this one interface. The caller must therefore cast, and nothing checks that the value
   * suits the builder.
   */
  default(prepared: never): Node;
  /**
   * A module without this gets `undefined` as its prepared value.
   */
  prepare?(bundle: Bundle): Promise<unknown>;
}

/** Where every screen is made. But for the first two, a module is loaded when its screen is first opened. */
const SCREENS: { readonly [Name in keyof typeof ViewKeys]: () => Promise<ScreenModule> } = {
  // These two are imported at the top, so `async` only gives them the same promise shape as the
  // others.
  LoadingView: async () => loading,
  LoginView: async () => login,
  // Importing the same path again yields the same module, so its top-level code runs once.
  SeletServerView: () => import('./login/seletServerPrefab'),
  CreateRoleView: () => import('./login/createRolePrefab'),
  ReNameView: () => import('./rename/renamePrefab'),
  AnnouncementView: () => import('./announcementPrefab'),
  BattleSettlementUI: () => import('../battle/view/settlementPrefab'),
  CampUI: () => import('../growth/camp/campPrefab'),
  DungeonUI: () => import('../modes/dungeon/dungeonPrefab'),
  FightUI: () => import('../modes/stage/fightUIPrefab'),
  CharacterAttributesUI: () => import('../equipment/screens/characterAttributesPrefab'),
  CommonTipView: () => import('../shell/windows/commonTipPrefab'),
  EquipmentComposeUI: () => import('../equipment/screens/equipmentComposePrefab'),
  EquipmentDetailUI: () => import('../equipment/screens/equipmentDetailPrefab'),
  EquipmentStrengthUI: () => import('../equipment/screens/equipmentStrengthPrefab'),
  Rules: () => import('../shell/windows/rulesPrefab'),
  EquipmentInventoryUI: () => import('../equipment/screens/equipmentPrefab'),
  EquipmentUI: () => import('../equipment/screens/equipmentHostPrefab'),
  ItemDetail: () => import('../shell/items/itemDetailPrefab'),
  MainUI: reloadingWhenLost(() => import('../home/mainUIPrefab')),
  SkillDetailUI: () => import('../growth/skills/skillDetailPrefab'),
  SkillUI: () => import('../growth/skills/skillPrefab'),
  MailDesView: () => import('../features/mail/mailDesPrefab'),
  MailListView: () => import('../features/mail/mailListPrefab'),
  RewardPopup: () => import('../shell/windows/rewardPopupPrefab'),
  TalentDetailUI: () => import('../growth/talents/talentDetailPrefab'),
  TalentDrawUI: () => import('../growth/talents/draw/talentDrawPrefab'),
  TalentUI: () => import('../growth/talents/talentPrefab'),
  ShareTipView: () => import('../shell/windows/shareTipPrefab'),
  ShopUI: () => import('../features/shop/shopPrefab'),
  ShopChestUI: () => import('../features/shop/shopChestPrefab'),
  SevenDaySign: () => import('../features/activities/sevenDaySignPrefab'),
  BattlePass: () => import('../features/activities/battlePassPrefab'),
  ActivityList: () => import('../features/activities/activityListPrefab'),
  GmUI: () => import('../features/gm/gmPrefab'),
  SettingView: () => import('../features/settings/settingPrefab'),
};

export type ScreenName = keyof typeof ViewKeys;

/**
 * `Object.keys` is typed as plain strings; the cast holds because the table's mapped type demands
 * an entry for each view key and allows no others.
 */
export const screenNames = Object.keys(SCREENS) as ScreenName[];

/** Puts every screen at the place where its key looks for it. */
export function registerScreens(): void {
  for (const [name, load] of Object.entries(SCREENS)) {
    const { bundle, path } = ViewKeys[name as ScreenName];
    registerPrefab(
      bundle,
      path,
      ({ module, prepared }) => module.default(prepared as never),
      async (home) => {
        // The module has to be there before its `prepare` can be asked. If either step fails, the
        // whole load rejects and the builder has nothing to work with.
        const module = await load();
        return { module, prepared: await module.prepare?.(home) };
      },
    );
  }
}
