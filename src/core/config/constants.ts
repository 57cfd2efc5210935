/** The server's ids of what the player collects. Skill points come as resource 999. */
export enum ResourceId {
  Gold = 101,
  Diamond = 102,
  IronOre = 106,
  PlayerExperience = 200,
  Stamina = 201,
}

export enum RewardKind {
  Resource = 1,
  Item = 2,
}

/** Resources have the ids below this one. */
const FIRST_ITEM_ID = 100000;

export function getRewardKind(id: number): RewardKind {
  return Number.isFinite(id) && id > 0 && id < FIRST_ITEM_ID ? RewardKind.Resource : RewardKind.Item;
}

/** After so many days the server clears mail away, with what was not taken from it. */
export const MAIL_DAYS = 15;

/** The asset bundles by their names. */
export const BundleName = {
  /** Music and sounds. */
  Audio: 'audio',
  /** Skeletons, effects and prefabs of the battle. */
  Battle: 'battle',
  /** Design tables. */
  Config: 'config',
  /** What several screens share, such as the item cell. */
  Common: 'common',
  /** The screens. */
  UI: 'ui',
  /** What is needed before anything else is loaded. */
  Resources: 'resources',
} as const;
export type BundleName = (typeof BundleName)[keyof typeof BundleName];
