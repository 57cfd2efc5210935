import rules from '../../data/base_rule.json';
import { ruleTextTable } from './ruleTexts';
import { battleTexts } from './zh/battle';
import { connectionTexts } from './zh/connection';
import { equipmentTexts } from './zh/equipment';
import { frameworkTexts } from './zh/framework';
import { growthTexts } from './zh/growth';
import { nativeTexts } from './zh/native';
import { sdkTexts } from './zh/sdk';
import { shopTexts } from './zh/shop';
import { stageTexts } from './zh/stage';
import { startupTexts } from './zh/startup';
import { windowTexts } from './zh/windows';

const texts = {
  ...frameworkTexts,
  ...connectionTexts,
  ...startupTexts,
  ...sdkTexts,
  ...nativeTexts,
  ...stageTexts,
  ...battleTexts,
  ...equipmentTexts,
  ...growthTexts,
  ...shopTexts,
  ...windowTexts,
};

/** Texts of the rule table, at hand here before the table itself is loaded. */
type RuleTextKey =
  | 'equipment_compose_rules'
  | 'equipment_compose_rules_title'
  | 'equipment_compose_rule_line'
  | 'equipment_compose_touch_hint'
  | 'equipment_compose_help'
  | 'strength_help'
  | 'strength_help_title'
  | 'skill_help'
  | 'skill_help_title'
  | 'skill_stage_rule'
  | 'skill_passive_rule'
  | 'shop_pity_rule'
  | 'shop_pity_rule_title';

/** Every key that `text` knows: one without a text does not compile. */
export type TextKey = keyof typeof texts | RuleTextKey;

type Placeholders<T> = T extends `${string}{${infer Name}}${infer Rest}` ? Name | Placeholders<Rest> : never;

/** What has to be told to fill a text: the names in its braces. Those of the rule table are not known here. */
export type ParamNames<K extends TextKey> = K extends keyof typeof texts
  ? Placeholders<(typeof texts)[K]>
  : string;

/** The Chinese text of every key, part of the program itself. */
export const builtinZh: Readonly<Record<TextKey, string>> = Object.freeze({
  ...texts,
  ...(ruleTextTable(Object.values(rules)) as Record<RuleTextKey, string>),
});
