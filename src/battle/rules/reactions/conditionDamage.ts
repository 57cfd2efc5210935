/*
 * Adjusts a hit's request and both combatant states before the damage formula sees them. The
 * target's rules are applied first, to every hit; the attacker's rules follow only for a direct
 * hit that is worked out from attributes. AttackChanges gathers the attacker's side: each rule
 * state goes through add, and only then do changeRequest and changeAttacker read the totals.
 * Changes are written to copies, and chances are passed on without being rolled.
 */
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId, deriveCombatAttributes } from '../../sim/attributes';
import { BattleActorComponent, BattleHealthComponent } from '../../sim/components';
import type {
  CombatantState,
  DamageRequest,
  FormulaDamageRequest,
  MaximumHealthDamage,
} from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import { compareHealthShare } from '../../sim/health';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import { BattleDamageSource, BattleRank, BattleTeamId, COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import { combatantState } from '../combatantState';
import { BattleSkillsComponent } from '../skills/skillComponents';
import { acceptsSkill, hasActiveBuff, isDirectHit, isMultiplied, statesOf } from './conditionHits';
import type { BattleConditionRule } from './conditionRule';

/** What the damage formula is to see of a hit. */
export interface BeforeDamageResult {
  readonly request: DamageRequest;
  readonly attacker: CombatantState;
  readonly defender: CombatantState;
}

/** Applies the conditional rules of both sides to a hit. The given records stay as they are. */
export function applyDamageConditions(
  context: BattleTickContext,
  intent: PendingDamage,
  attacker: CombatantState,
  request: DamageRequest,
): BeforeDamageResult {
  // The target has to be in the scene still, whereas the source may be gone; in that case the
  // attacker's rules are skipped below.
  const target = context.scene.findEntityById(intent.targetEntityId)!;
  const defended = defend(context, intent, target, request);
  // Damage over time, reflections and procs leave here with the target's rules already applied.
  if (!isDirectHit(intent) || !isMultiplied(defended.request)) return { attacker, ...defended };
  const source = context.scene.findEntityById(intent.sourceEntityId);
  const states = statesOf(source);
  if (!source || states.length === 0) return { attacker, ...defended };

  const changes = new AttackChanges(context.frame.tick, intent, source, target, defended.defender.targetRank);
  // Every state has to be added before the results are built, because changeRequest hands out the
  // gathered lists themselves and the totals as they stand.
  for (const { bound, stacks, expiresAt } of states) changes.add(bound.rule, stacks, expiresAt);
  return {
    request: changes.changeRequest(defended.request),
    attacker: changes.changeAttacker(attacker),
    defender: defended.defender,
  };
}

/** The target's own rules count for every hit. */
function defend(
  { frame }: BattleTickContext,
  { rangedBasicAttack }: PendingDamage,
  target: Entity,
  request: DamageRequest,
): { request: DamageRequest; defender: CombatantState } {
  const defender = combatantState(target);
  const states = statesOf(target);
  if (states.length === 0) return { request, defender };

  const isCasting = Boolean(target.get(BattleSkillsComponent)?.action);
  // Ranged evasion needs a basic attack marked as ranged that also has a skill multiplier, so
  // periodic damage cannot miss through it.
  const isRangedAttack =
    rangedBasicAttack === true && isMultiplied(request) && request.sourceTag === BattleDamageSource.Attack;
  // Reductions and reflections add up, but miss chances do not: reductions of 1000 and 500 give
  // 1500, while evasions of 2000 and 3000 give 3000.
  let reduction = 0;
  let reflection = 0;
  let missChance = 0;
  let blocks = false;
  for (const { bound, expiresAt } of states) {
    const { rule } = bound;
    if (rule.kind === 'casting-reduction' && isCasting) reduction += rule.basisPoints;
    else if (rule.kind === 'block-reflection') reflection += rule.basisPoints;
    else if (rule.kind === 'after-skill-block' && expiresAt > frame.tick) blocks = true;
    else if (rule.kind === 'ranged-evasion' && isRangedAttack) missChance = Math.max(missChance, rule.chance);
  }
  // A zero total leaves the defender's existing field alone, and a nonzero one replaces it. The
  // miss chance instead keeps the higher of the request's and the rules' values.
  return {
    request:
      missChance > 0 && isMultiplied(request)
        ? { ...request, missChanceBasisPoints: Math.max(request.missChanceBasisPoints ?? 0, missChance) }
        : request,
    defender: {
      ...defender,
      ...(reduction !== 0 && { incomingDamageReductionBasisPoints: reduction }),
      ...(reflection !== 0 && { blockReflectionBasisPoints: reflection }),
      ...(blocks && {
        attributes: Object.freeze({
          ...defender.attributes,
          [CombatAttributeId.BlockChance]: COMBAT_PERCENT_SCALE,
        }),
      }),
    },
  };
}

/** Gathers what the attacker's rules make of one direct hit. */
class AttackChanges {
  private readonly additions = new Map<CombatAttributeId, number>();
  private readonly maximumHealthDamage: MaximumHealthDamage[] = [];
  private readonly extraDirectDamage: { readonly chance: number; readonly basisPoints: number }[] = [];
  private readonly executionChances: number[] = [];
  /**
   * Settled once per hit, so that execute rules can be dropped before they reach the request.
   */
  private readonly isExecutable: boolean;
  private readonly rank: BattleRank;
  private outgoingBonus = 0;
  private lifeStealBoost = 0;
  private skillLifeStealChance = 0;
  private nonCriticalReduction = 0;
  private forcesCritical = false;
  private inStreak = false;

  constructor(
    private readonly tick: number,
    private readonly intent: PendingDamage,
    source: Entity,
    private readonly target: Entity,
    rank: BattleRank | undefined,
  ) {
    // A target without a rank counts as normal, which makes it open to execution and to rank rules
    // for normal enemies.
    this.rank = rank ?? BattleRank.Normal;
    // Execution works in one direction, from player to enemy, and spares ranks other than normal
    // and summon.
    this.isExecutable =
      target.need(BattleActorComponent).team === BattleTeamId.Enemy &&
      source.get(BattleActorComponent)?.team === BattleTeamId.Player &&
      (this.rank === BattleRank.Normal || this.rank === BattleRank.Summon);
  }

  /**
   * Kinds without a case here change nothing on the attacker's side. Repeated rules of one kind
   * add up, collect in a list, or keep the highest chance, depending on the case.
   */
  add(rule: BattleConditionRule, stacks: number, expiresAt: number): void {
    switch (rule.kind) {
      case 'status-life-steal':
        // A rule counts once however many of the target's buffs carry the status.
        if (hasActiveBuff(this.target, this.tick, ({ config }) => config.tags.includes(rule.targetStatus)))
          this.lifeStealBoost += rule.basisPoints;
        break;
      case 'maximum-health-damage':
        // The whole rule is stored, including criticalOnly, because whether the hit is critical is
        // not decided at this point.
        this.maximumHealthDamage.push(rule);
        break;
      case 'extra-direct-damage':
        this.extraDirectDamage.push(rule);
        break;
      case 'execute':
        if (this.isExecutable) this.executionChances.push(rule.chance);
        break;
      case 'conditional-damage':
        if (this.meetsCondition(rule)) this.outgoingBonus += rule.basisPoints;
        break;
      case 'low-health-critical':
        // Health exactly at the threshold qualifies here, unlike the strict bounds of
        // conditional-damage.
        if (acceptsSkill(rule, this.intent.skill) && this.compareTargetHealth(rule.threshold) <= 0)
          this.forcesCritical = true;
        break;
      case 'critical-streak':
        // Only the open window matters, and it is already closed on the tick equal to expiresAt.
        if (expiresAt > this.tick) this.inStreak = true;
        break;
      case 'rank-attribute':
        if (rule.ranks.includes(this.rank))
          for (const id of rule.attributes) this.addAttribute(id, rule.value);
        break;
      case 'skill-life-steal':
        if (this.intent.request.sourceTag === BattleDamageSource.Skill)
          this.skillLifeStealChance = Math.max(this.skillLifeStealChance, rule.chance);
        break;
      case 'kill-damage':
        // With 3 stacks of 200 this adds 600 basis points; with no stacks it adds nothing.
        this.outgoingBonus += stacks * rule.perStack;
        break;
      case 'critical-tradeoff':
        // The bonus to critical damage is an attribute change, while the matching penalty travels
        // in the request.
        this.addAttribute(CombatAttributeId.CriticalDamage, rule.criticalBonus);
        this.nonCriticalReduction += rule.nonCriticalReduction;
        break;
    }
  }

  /**
   * Fields are written only where a rule had an effect, so the request's own values survive
   * otherwise. The three extra lists are set together as soon as one has an entry, which means
   * that the others may be empty.
   */
  changeRequest(request: FormulaDamageRequest): FormulaDamageRequest {
    const { maximumHealthDamage, extraDirectDamage, executionChances } = this;
    const hasExtras = maximumHealthDamage.length + extraDirectDamage.length + executionChances.length > 0;
    return {
      ...request,
      ...(this.forcesCritical && { forceCritical: true }),
      ...(this.skillLifeStealChance > 0 && {
        skillLifeStealChanceBasisPoints: Math.max(
          request.skillLifeStealChanceBasisPoints ?? 0,
          this.skillLifeStealChance,
        ),
      }),
      ...(hasExtras && { maximumHealthDamage, extraDirectDamage, executionChances }),
      ...(this.nonCriticalReduction !== 0 && {
        nonCriticalReductionBasisPoints: this.nonCriticalReduction,
      }),
    };
  }

  /**
   * Returns the given record itself when nothing changes. The outgoing bonus is added to the one
   * that the attacker already has.
   */
  changeAttacker(attacker: CombatantState): CombatantState {
    // Additions that come to zero do not count, which avoids deriving the attributes again for no
    // effect.
    const changesAttributes =
      this.inStreak || this.lifeStealBoost !== 0 || [...this.additions.values()].some((value) => value !== 0);
    if (!changesAttributes && this.outgoingBonus === 0) return attacker;
    return {
      ...attacker,
      ...(changesAttributes && { attributes: this.changeAttributes(attacker) }),
      outgoingDamageBonusBasisPoints: (attacker.outgoingDamageBonusBasisPoints ?? 0) + this.outgoingBonus,
    };
  }

  /**
   * Additions apply before the life steal boost, so the boost scales them too: 1000 plus 200 with
   * a boost of 5000 gives 1200 at 15000 basis points, or 1800. A critical streak overrides any
   * addition to critical chance.
   */
  private changeAttributes({ attributes }: CombatantState): CombatantState['attributes'] {
    return deriveCombatAttributes((id) => {
      if (id === CombatAttributeId.CriticalChance && this.inStreak) return COMBAT_PERCENT_SCALE;
      const value = attributes[id] + (this.additions.get(id) ?? 0);
      return id === CombatAttributeId.LifeSteal
        ? shareOf(value, COMBAT_PERCENT_SCALE + this.lifeStealBoost)
        : value;
    });
  }

  /**
   * All stated conditions must hold, and an absent one counts as met. Both bounds are strict: with
   * below at 3000, a target at exactly 30% health does not qualify.
   */
  private meetsCondition(rule: BattleConditionRule<'conditional-damage'>): boolean {
    const { targetBuffId, below, above } = rule;
    return (
      acceptsSkill(rule, this.intent.skill) &&
      (targetBuffId === undefined ||
        hasActiveBuff(this.target, this.tick, ({ config }) => config.id === targetBuffId)) &&
      (below === undefined || this.compareTargetHealth(below) < 0) &&
      (above === undefined || this.compareTargetHealth(above) > 0)
    );
  }

  /**
   * Negative means that health is under the share, zero exactly at it, and positive above it.
   */
  private compareTargetHealth(basisPoints: number): number {
    return compareHealthShare(this.target.need(BattleHealthComponent), basisPoints);
  }

  /**
   * Several rules, or a repeated id within one rule, sum up on the same attribute.
   */
  private addAttribute(id: CombatAttributeId, value: number): void {
    this.additions.set(id, (this.additions.get(id) ?? 0) + value);
  }
}
