import { FeatureId } from '../core/featureGates';
import type { TextKey } from '../core/text/builtInTexts';

/** The pages of the main screen; also the names of their entries in the navigation, from left to right. */
export const MAIN_TABS = ['Shop', 'Equipment', 'Stage', 'Camp', 'Challenge'] as const;
export type MainTab = (typeof MAIN_TABS)[number];

/** What the stage page opens beside the pages. */
export const MAIN_FEATURES = [
  'settings',
  'mail',
  'announcement',
  'seven-day',
  'battle-pass',
  'ad-reward',
] as const;
export type MainFeature = (typeof MAIN_FEATURES)[number];

/** Row of "base_advertisement" that brings the gift beside the stage. */
export const GIFT_ADVERTISEMENT = 1;

/** Pages that the server opens in the course of the game. */
export const TAB_GATES: Readonly<Partial<Record<MainTab, FeatureId>>> = {
  Shop: FeatureId.Shop,
  Camp: FeatureId.Camp,
};

export const PAGE_FAILURES: Readonly<Record<MainTab, TextKey>> = {
  Stage: 'stage_entry_failed',
  Equipment: 'equipment_entry_failed',
  Shop: 'shop_entry_failed',
  Challenge: 'dungeon_load_failed',
  Camp: 'skill_entry_failed',
};
