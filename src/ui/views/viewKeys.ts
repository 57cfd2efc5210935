/*
 * Holds the shared table of screens, each a `UIKey` made of a prefab path and the bundle that
 * contains it. Callers hand these objects on, and the prefab loader reads bundle and path from
 * them. The object itself is the identity of a screen, so two keys with equal contents open two
 * views, though they share one prefab. Paths have to agree with the registered prefabs and with
 * the data tables, and they often differ from the property names: `SettingView` stands for
 * `setting/Setting`.
 */
import { BundleName } from '../../core/config/constants';
import { UIKey } from './viewTypes';

/**
 * The bundle is half of the address: `prefab/RewardPopup` is looked up in `Common` and nowhere
 * else, so a prefab that moves to another bundle needs its row changed too.
 */
const { Battle, Common, Resources, UI } = BundleName;

/**
 * Every screen. Who opens a screen with the key from here shares it with all others who do; who needs a
 * screen of its own makes a `UIKey` from the row's path and bundle.
 */
export const ViewKeys = Object.freeze({
  LoadingView: new UIKey('Loading/LoadingView', Resources),
  LoginView: new UIKey('Login/LoginView', UI),
  SeletServerView: new UIKey('Login/SeletServerView', UI),
  CreateRoleView: new UIKey('Login/CreateRoleView', UI),
  MainUI: new UIKey('MainView/prefab/MainUI', UI),
  FightUI: new UIKey('FightUI/FightUI', UI),
  DungeonUI: new UIKey('DungeonUI/DungeonUI', UI),
  SevenDaySign: new UIKey('Activities/SevenDaySign', UI),
  BattlePass: new UIKey('Activities/BattlePass', UI),
  ActivityList: new UIKey('Activities/ActivityList', UI),
  BattleSettlementUI: new UIKey('prefab/BattleSettlementUI', Battle),
  EquipmentUI: new UIKey('EquipmentUI/EquipmentUI', UI),
  EquipmentInventoryUI: new UIKey('EquipmentUI/EquipmentInventoryUI', UI),
  EquipmentComposeUI: new UIKey('EquipmentUI/EquipmentComposeUI', UI),
  EquipmentDetailUI: new UIKey('EquipmentUI/EquipmentDetailUI', UI),
  EquipmentStrengthUI: new UIKey('EquipmentUI/EquipmentStrengthUI', UI),
  CharacterAttributesUI: new UIKey('EquipmentUI/CharacterAttributesUI', UI),
  ShopUI: new UIKey('ShopUI/ShopUI', UI),
  ShopChestUI: new UIKey('ShopUI/ShopChestUI', UI),
  SkillUI: new UIKey('SkillUI/SkillUI', UI),
  CampUI: new UIKey('CampUI/CampUI', UI),
  SkillDetailUI: new UIKey('SkillUI/SkillDetailUI', UI),
  TalentUI: new UIKey('TalentUI/TalentUI', UI),
  TalentDrawUI: new UIKey('TalentUI/TalentDrawUI', UI),
  TalentDetailUI: new UIKey('TalentUI/TalentDetailUI', UI),
  GmUI: new UIKey('GM/GmUI', UI),
  SettingView: new UIKey('setting/Setting', UI),
  ReNameView: new UIKey('setting/ReName', UI),
  ShareTipView: new UIKey('ShareTipView/ShareTipView', UI),
  CommonTipView: new UIKey('prefab/CommonTip', Common),
  RewardPopup: new UIKey('prefab/RewardPopup', Common),
  ItemDetail: new UIKey('prefab/ItemDetail', Common),
  Rules: new UIKey('prefab/Rules', Common),
  AnnouncementView: new UIKey('Announcement/Announcement', Resources),
  MailListView: new UIKey('Mail/MailList', UI),
  MailDesView: new UIKey('Mail/MailDes', UI),
});
