/*
 * Turns conditional rules that answer a hit into buffs on a recipient. applyHitBuff and
 * applyCriticalBuff each serve one bound rule that the caller has picked, while applyUniqueHitDots
 * walks the source's own rule states and merges matching ones first. All three end in apply, which
 * fills in the common buff fields and passes the result to addBattleBuff. Periodic damage is fixed
 * at application time, as a share of the hit's damage after its skill.
 */
import type { Entity } from '../../../engine/entities';
import type { DamageResolution } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BattleBuffBehavior, BattleDamage } from '../../sim/vocabulary';
import type { BattleBuffInstance } from '../buffs/buffComponents';
import { blockedActionsOf, damagingEverySecond, lastingFor } from '../buffs/buffFields';
import { RENEWED_BY_SOURCE } from '../buffs/buffPolicies';
import { addBattleBuff } from '../buffs/buffs';
import { combatantState } from '../combatantState';
import type { CombatConfig } from '../config/combatConfig';
import type { BoundCondition } from '../loadout/build';
import { acceptsSkill, hasActiveBuff, statesOf } from './conditionHits';
import type { BattleConditionRule } from './conditionRule';

/** A hit that conditional rules answer with buffs. */
export interface AnsweredHit {
  readonly context: BattleTickContext;
  readonly source: Entity;
  readonly intent: PendingDamage;
  readonly resolution: DamageResolution;
}

/** Applies the buffs of conditional rules; the rules name rows of the battle's configuration. */
export class ConditionBuffs {
  constructor(private readonly config: CombatConfig | undefined) {}

  /**
   * The rule's chance is not rolled here. The behaviour of the configured row decides whether
   * periodic damage is attached, and validation ties dotBasisPoints to exactly those rows.
   */
  applyHitBuff(hit: AnsweredHit, target: Entity, { key, rule }: BoundCondition<'hit-buff'>): void {
    const { source } = hit;
    const config = this.rowOf(rule);
    this.apply(hit, target, rule, rule.durationMs, {
      runtimeName: `${source.id}:${key}:${config.id}`,
      sourceKey: `${source.id}:${key}`,
      blockedActions: blockedActionsOf(config),
      ...(config.behavior === BattleBuffBehavior.Dot && {
        policy: RENEWED_BY_SOURCE,
        ...bleeding(hit, rule.dotBasisPoints ?? 0),
      }),
    });
  }

  /**
   * Strength comes from the rule, replacing the zero that apply sets. Only a self buff gets the
   * renewing policy; otherwise the policy field is left unset.
   */
  applyCriticalBuff(
    hit: AnsweredHit,
    recipient: Entity,
    { key, rule }: BoundCondition<'critical-buff'>,
  ): void {
    this.apply(hit, recipient, rule, rule.durationMs, {
      runtimeName: `${hit.source.id}:${key}:${rule.buffId}`,
      sourceKey: key,
      strength: rule.strength,
      ...(rule.self && { policy: RENEWED_BY_SOURCE }),
    });
  }

  /** Rules for the same skill and buff join into one bleed, which a target carries at most once. */
  applyUniqueHitDots(hit: AnsweredHit, target: Entity): void {
    type Dot = {
      readonly rule: BattleConditionRule<'unique-hit-dot'>;
      basisPoints: number;
      durationMs: number;
    };
    const dots = new Map<string, Dot>();
    for (const { bound } of statesOf(hit.source)) {
      const { rule } = bound;
      if (rule.kind !== 'unique-hit-dot' || !acceptsSkill(rule, hit.intent.skill)) continue;
      const name = `unique-hit-dot:${rule.hitSkillId ?? 0}:${rule.buffId}`;
      // The first rule of a group supplies the row and node id. Later ones raise the share and may
      // lengthen the time: 3000 for 4000 ms and 2000 for 6000 ms become 5000 for 6000 ms.
      const dot = dots.get(name) ?? { rule, basisPoints: 0, durationMs: 0 };
      dot.basisPoints += rule.dotBasisPoints;
      dot.durationMs = Math.max(dot.durationMs, rule.durationMs);
      dots.set(name, dot);
    }
    const { tick } = hit.context.frame;
    for (const [runtimeName, { rule, basisPoints, durationMs }] of dots) {
      // The name holds no source id, so a running bleed from another attacker also blocks this
      // one, and its time is not renewed.
      if (hasActiveBuff(target, tick, (buff) => buff.runtimeName === runtimeName)) continue;
      this.apply(hit, target, rule, durationMs, {
        runtimeName,
        ...bleeding(hit, basisPoints),
      });
    }
  }

  private apply(
    { context, source }: AnsweredHit,
    recipient: Entity,
    rule: BattleConditionRule & { readonly buffId: number },
    durationMs: number,
    buff: Partial<BattleBuffInstance> & Pick<BattleBuffInstance, 'runtimeName'>,
  ): void {
    // The caller's fields are spread last, so they override the zero strength, the empty blocked
    // actions and the timing.
    addBattleBuff(
      recipient,
      {
        config: this.rowOf(rule),
        sourceId: source.id,
        nodeId: rule.requiredSkillId ?? rule.hitSkillId ?? 0,
        strength: 0,
        blockedActions: [],
        ...lastingFor(context, durationMs),
        ...buff,
      },
      context.events,
      context.formulaPorts.random,
    );
  }

  private rowOf({ buffId }: { readonly buffId: number }) {
    // Both assertions rely on the rule having been validated against this same configuration.
    return this.config!.buffs[buffId]!;
  }
}

/** Physical whatever the buff's own channel, in proportion to the hit. */
const bleeding = ({ context, source, intent, resolution }: AnsweredHit, basisPoints: number) =>
  damagingEverySecond(context, {
    damageType: BattleDamage.Physical,
    rawDamage: shareOf(resolution.damageAfterSkill, basisPoints),
    sourceSnapshot: intent.sourceSnapshot ?? combatantState(source),
  });
