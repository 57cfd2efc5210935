import { componentSlot, type EntityScene } from '../../../engine/entities';
import type { Facing } from '../../sim/components';
import type { CombatantState } from '../../sim/damage/damageTypes';
import type { BattleVisual } from '../../sim/vocabulary';
import type { ArcaneWeakening, BattleBuild } from '../loadout/build';
import type { SkillPlan } from '../skills/skillPlans';

/** Where and how fast an arcane falls. Lengths are world units. */
export interface ArcaneDropPlacement {
  readonly distanceAhead: number;
  readonly collectDelayMs: number;
  readonly worldWidth: number;
  readonly infiniteHorizontal: boolean;
}

export interface ArcaneDropContext extends ArcaneDropPlacement {
  readonly scene: EntityScene;
}

export interface PendingArcaneDrop {
  readonly skillId: number;
  /** 0 for starting drops. */
  readonly wave: number;
  readonly dueTick: number;
  readonly placement: ArcaneDropPlacement;
  readonly allowExtra: boolean;
  readonly weakening?: ArcaneWeakening;
}

/** An arcane that basic attacks may set off. */
export interface ArcaneAttackCast {
  readonly chance: number;
  readonly skill: SkillPlan;
}

/** An arcane that fires each time missing health first reaches another multiple of the threshold. */
export interface ArcaneHealthCast {
  readonly threshold: number;
  highestBucket: number;
  readonly skill: SkillPlan;
}

export interface ArcanePierce {
  readonly maximum: number;
  readonly hits: Set<number>;
  readonly range: number;
  travelled: number;
  dx: number;
  dy: number;
}

export interface ArcaneEffect {
  readonly id: number;
  readonly ownerId: number;
  readonly skill: SkillPlan;
  /** The caster as it was when the effect was made. */
  readonly source: CombatantState;
  readonly mode: 'projectile' | 'impact';
  readonly kind: BattleVisual;
  x: number;
  y: number;
  facing: Facing;
  expires: number;
  targetId?: number;
  pierce?: ArcanePierce;
}

/** One learned arcane on the battle screen. */
export interface ArcaneSlotView {
  readonly id: number;
  readonly name: string;
  readonly icon: string;
  readonly level: number;
  readonly cooldownTicks: number;
  readonly totalCooldownTicks: number;
  readonly armed: boolean;
}

export class BattleArcanesComponent {
  static readonly slot = componentSlot('tavik.combat.arcanes');

  /** Levels gained from pickups. */
  readonly pickupLevels = new Map<number, number>();
  readonly grantedWaves = new Set<number>();
  /** The arcanes at their present level. */
  readonly learned = new Map<number, SkillPlan>();
  readonly cooldownUntil = new Map<number, number>();
  /** Waiting for their owner's next hit. */
  readonly armed = new Map<number, SkillPlan>();
  /** Draws left. */
  readonly remainingPool: Map<number, number>;
  pendingDrops: PendingArcaneDrop[] = [];
  /** Arcanes picked up from the ground. */
  pickupCount = 0;
  startingDropsScheduled = false;
  attackCasts: readonly ArcaneAttackCast[] = [];
  healthCasts: readonly ArcaneHealthCast[] = [];
  healthCheckPhase = 0;
  effects: ArcaneEffect[] = [];
  directCastTick = -1;
  directCastCount = 0;

  constructor(
    pool: readonly { readonly skillId: number; readonly count: number }[],
    readonly build?: BattleBuild,
  ) {
    this.remainingPool = new Map(pool.map(({ skillId, count }) => [skillId, count]));
  }
}

/** An arcane on its way from the ground to its owner. */
export class BattleArcaneDropComponent {
  static readonly slot = componentSlot('tavik.combat.arcane-drop');

  constructor(
    readonly ownerId: number,
    readonly skillId: number,
    readonly wave: number,
    readonly spawnedAt: number,
    readonly collectAt: number,
    readonly originXMilli: number,
    readonly originYMilli: number,
    readonly weakening?: ArcaneWeakening,
  ) {}
}
