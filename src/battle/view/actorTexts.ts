/*
 * Builds the strings that stand over an actor or pop off it, from plain values and without keeping
 * state. Worded texts go through `text`, with a key chosen by rank, outcome or source and the
 * numbers as named parameters. Health without a shield and ordinary damage are put together here
 * as bare figures.
 */
import { text } from '../../core/text/text';
import type { BattleEntitySnapshot } from '../sim/snapshot';
import { BattleDamageOutcome, BattleDamageSource, BattleRank, BattleTeamId } from '../sim/vocabulary';

// What stands over an actor and what flies off it.

const RANK_TEXTS = {
  [BattleRank.Elite]: 'battle_monster_type_elite',
  [BattleRank.SuperElite]: 'battle_monster_type_super_elite',
  [BattleRank.Summon]: 'battle_monster_type_summon',
  [BattleRank.Boss]: 'battle_monster_type_boss',
  [BattleRank.Leader]: 'battle_monster_type_leader',
} as const;

const AVOIDED_TEXTS = {
  [BattleDamageOutcome.Missed]: 'battle_popup_missed',
  [BattleDamageOutcome.Blocked]: 'battle_popup_blocked',
  [BattleDamageOutcome.Immune]: 'battle_popup_immune',
  [BattleDamageOutcome.Invincible]: 'battle_popup_invincible',
} as const;

type Named = Partial<Pick<BattleEntitySnapshot, 'team' | 'displayName' | 'level' | 'targetRank'>>;

export function projectBattleActorName(entity: Named, fallback: string): string {
  const { team, displayName, level = 1, targetRank = BattleRank.Normal } = entity;
  // An empty name falls back too, not just a missing one; the actor view passes `#` and the id,
  // such as `#7`.
  const name = displayName || fallback;
  // Level and rank are told of enemies only; an entity without a team gets its bare name as well.
  if (team !== BattleTeamId.Enemy) return name;
  // Normal has no entry in the table, so a missing rank, which defaults to it, ends here.
  if (!(targetRank in RANK_TEXTS)) return text('battle_monster_name', { level, name });
  const type = text(RANK_TEXTS[targetRank as keyof typeof RANK_TEXTS]);
  return text('battle_monster_ranked_name', { level, type, name });
}

export function projectBattleActorHealth(
  entity: Pick<BattleEntitySnapshot, 'hp' | 'maxHp'> & { readonly shield?: number },
): string {
  const { hp, maxHp: max, shield } = entity;
  // A shield of 0 counts as none: 80 of 100 health gives `80/100`.
  return shield ? text('battle_actor_health_shield', { hp, max, shield }) : `${hp}/${max}`;
}

export const projectBattleDamageText = ({
  sourceTag,
  healthAmount,
}: {
  readonly sourceTag: BattleDamageSource;
  readonly healthAmount: number;
}): string =>
  sourceTag === BattleDamageSource.Reflected
    ? text('battle_popup_reflected', { amount: healthAmount })
    : `-${healthAmount}`;

export const projectBattleHealingText = ({
  source,
  amount,
}: {
  readonly source?: string;
  readonly amount: number;
}): string => text(source === 'life-steal' ? 'battle_popup_life_steal' : 'battle_popup_heal', { amount });

/** Of a hit that did nothing. */
export const projectBattleAvoidedText = (outcome: BattleDamageOutcome): string =>
  text(AVOIDED_TEXTS[outcome as keyof typeof AVOIDED_TEXTS]);

export const projectBattleCriticalText = (): string => text('battle_popup_critical');
