import { componentSlot } from '../../engine/entities';
import type { SkillPlan } from '../rules/skills/skillPlans';
import type { AttackProfile } from './attackProfile';
import type { CombatAttributeRecord } from './attributes';
import type { CombatantState, FormulaDamageRequest } from './damage/damageTypes';
import type { AttackTimeline, StageActorConfig, StageEntry } from './definition';
import {
  BATTLE_MELEE_CONTACT_RANGE,
  type BattleAttackStrategy,
  type BattleDamage,
  type BattleDisplacement,
  type BattleMoveKind,
  BattleRank,
  type BattleTeamId,
} from './vocabulary';

/** Fields ending in `Milli` hold thousandths of a world unit. */
export const COMBAT_POSITION_SCALE = 1000;

export type Facing = 1 | -1;

/** Who an actor is, and its current attributes. */
export class BattleActorComponent {
  static readonly slot = componentSlot('tavik.combat.actor');

  constructor(
    readonly team: BattleTeamId,
    readonly displayName: string,
    readonly prefabKey: string,
    readonly level: number,
    /** Replaced whenever buffs change the attributes. */
    public attributes: CombatAttributeRecord,
    readonly targetRank: BattleRank = BattleRank.Normal,
    readonly externalId?: string,
    readonly moveKind?: BattleMoveKind,
    readonly attackStrategy?: BattleAttackStrategy,
    /** 10000 = 100 % */
    readonly modelSize = 10000,
  ) {}
}

export class BattlePositionComponent {
  static readonly slot = componentSlot('tavik.combat.position');
  /** Where it stood when the tick began. */
  previousXMilli: number;
  previousYMilli: number;

  constructor(
    public xMilli: number,
    public yMilli: number,
    public facing: Facing,
  ) {
    this.previousXMilli = xMilli;
    this.previousYMilli = yMilli;
  }
}

export class BattleHealthComponent {
  static readonly slot = componentSlot('tavik.combat.health');
  /** Set once, in the death step. */
  dead = false;
  /** The last actor that took health away. */
  lastDamageSourceId: number | undefined = undefined;
  deathSummonsSuppressed = false;

  constructor(
    public currentHealth: number,
    public maxHealth: number,
    public currentShield = 0,
  ) {}
}

export class BattleMovementComponent {
  static readonly slot = componentSlot('tavik.combat.movement');
  /** What the whole steps of the past ticks left over. */
  remainderMilli = 0;
  moving = false;

  constructor(public speedUnitsPerSecond: number) {}
}

export class BattleTargetComponent {
  static readonly slot = componentSlot('tavik.combat.target');

  constructor(public targetEntityId: number | null = null) {}
}

export const DEFAULT_BASIC_ATTACK_ACTION: AttackTimeline = Object.freeze({
  animation: 'normalA',
  durationMs: 400,
  hitTimesMs: Object.freeze([200]),
});

/** A running swing. Ticks become fractions when the action rate changes. */
export interface BasicAttackSwing {
  readonly id: number;
  readonly targetId: number;
  readonly animation: string;
  readonly isCombo: boolean;
  startedAt: number;
  endsAt: number;
  /** Seconds of the clip played in a second. */
  animationSpeed: number;
  nextHit: number;
  hitTicks: number[];
  /** The swing that follows at once. */
  readonly comboAction?: AttackTimeline;
}

export class BattleBasicAttackComponent {
  static readonly slot = componentSlot('tavik.combat.basic-attack');
  /** Grows by the attack speed; a swing costs ticks per second × 10000. */
  chargeScaled = 0;
  /** The first look at the charge grants a full one. */
  startsReady = true;
  /** Swings started so far. */
  sequence = 0;
  active: BasicAttackSwing | null = null;
  /** World units added to the range. */
  extraRange = 0;
  comboChance = 0;

  constructor(
    public rangeMilli: number,
    readonly canCritical = true,
    readonly canBeBlocked = true,
    /** Played in turn. */
    readonly actions: readonly AttackTimeline[] = [DEFAULT_BASIC_ATTACK_ACTION],
    public profile?: AttackProfile,
    readonly zeroRangeIsMelee = false,
  ) {
    this.setAttributeRange(rangeMilli / COMBAT_POSITION_SCALE);
  }

  /** Takes the attack range attribute, in world units. */
  setAttributeRange(range: number): void {
    const base = range === 0 && this.zeroRangeIsMelee ? BATTLE_MELEE_CONTACT_RANGE : range;
    this.rangeMilli = (base + this.extraRange) * COMBAT_POSITION_SCALE;
  }
}

export class BattleDamageStatusComponent {
  static readonly slot = componentSlot('tavik.combat.damage-status');
  invincible = false;
  healingDisabled = false;
  immuneDamageTypes: readonly BattleDamage[] = [];
}

/** On the hero only. */
export class BattlePlayerControlComponent {
  static readonly slot = componentSlot('tavik.combat.player-control');
  /** Between -1 and 1. */
  manualMoveAxis = 0;

  constructor(public autoSkillEnabled = true) {}
}

export class BattleWaveMemberComponent {
  static readonly slot = componentSlot('tavik.combat.wave-member');

  /** Counted from 1. */
  constructor(readonly waveNumber: number) {}
}

export const DEFAULT_HALF_WIDTH_MILLI = 30000;
export const DEFAULT_HEIGHT_MILLI = 100000;

/** The feet stand at the position; the body reaches half its width to both sides, and up. */
export class BattleBodyComponent {
  static readonly slot = componentSlot('tavik.combat.body');
  /** Not 0 means airborne. */
  airborneHeightMilli = 0;
  /** Where it stood when the tick began, for hits of moving shapes. */
  previousXMilli = 0;
  previousYMilli = 0;

  constructor(
    readonly groundYMilli: number,
    readonly halfWidthMilli = DEFAULT_HALF_WIDTH_MILLI,
    readonly heightMilli = DEFAULT_HEIGHT_MILLI,
  ) {}
}

export type BattleMotionKind = Exclude<BattleDisplacement, 'teleport'>;

/** Present while an actor leaps, charges or is forced to move. */
export class BattleMotionComponent {
  static readonly slot = componentSlot('tavik.combat.motion');

  constructor(
    readonly kind: BattleMotionKind,
    /** Who forced the move, and with which cast. */
    readonly forcingEntityId?: number,
    readonly forcingCastId?: number,
  ) {}

  /** Pulled or thrown by somebody else, and so unable to act. */
  get isForced(): boolean {
    return this.kind !== 'leap' && this.kind !== 'charge';
  }
}

export class BattleControlImmunityComponent {
  static readonly slot = componentSlot('tavik.combat.control-immunity');

  constructor(
    readonly knockUp = false,
    readonly knockback = false,
  ) {}
}

/** On a summoned clone. */
export class BattleSummonComponent {
  static readonly slot = componentSlot('tavik.combat.summon');
  expiryPending = false;

  constructor(
    readonly ownerId: number,
    readonly skill: SkillPlan,
    public expiresAt: number,
    /** Its basic attack. */
    readonly attack: FormulaDamageRequest,
    readonly spawnedAt: number,
    readonly formedAt: number,
  ) {}
}

export interface SpawnBatch {
  readonly index: number;
  readonly pending: readonly { readonly config: StageActorConfig; readonly offsetTicks: number }[];
  /** Index of the next enemy to spawn. */
  next: number;
  /** By how much the whole batch was pulled forward. */
  advanceTicks: number;
  /** Enemies already placed at each edge of the view. */
  readonly sideCounts: { left: number; right: number };
}

/** What is still to come of the current wave; on the hero. */
export class BattleSpawnScheduleComponent {
  static readonly slot = componentSlot('tavik.combat.spawn-schedule');
  startedAt = 0;
  remaining = 0;
  batches: readonly SpawnBatch[] = [];
}

/** How one enemy flies in, drawn when it is spawned. Distances are world units, phases radians. */
export interface EntryFlightPlan {
  readonly anchorEntityId: number | null;
  /** Thousandths; used once the anchor is gone. */
  readonly anchorX: number;
  readonly landingDistance: number;
  readonly swayDistance: number;
  readonly swayCycles: number;
  readonly phase: number;
  readonly secondaryPhase: number;
  readonly verticalPhase: number;
}

/** Present while an actor enters the stage; until then it cannot act. All x and y are thousandths. */
export class BattleEntryComponent {
  static readonly slot = componentSlot('tavik.combat.entry');
  /** Searched anew every tick; others keep clear of it. */
  landingX: number;
  /** How far the path has already shifted from the first landing spot to the current one. */
  avoidanceXMilli = 0;
  readyToLand = false;

  constructor(
    readonly entry: StageEntry,
    readonly startedAt: number,
    readonly fromX: number,
    readonly targetX: number,
    readonly groundY: number,
    readonly flight: EntryFlightPlan | null = null,
  ) {
    this.landingX = targetX;
  }
}

/** Added when an actor is first slowed. */
export class BattleActionRateComponent {
  static readonly slot = componentSlot('tavik.combat.action-rate');
  basisPoints = 10000;
}

/** A flying basic attack. */
export class BattleAttackProjectile {
  static readonly slot = componentSlot('tavik.combat.attack-projectile');
  readonly hit = new Set<number>();
  travelled = 0;

  constructor(
    readonly ownerId: number,
    readonly team: BattleTeamId,
    /** The attacker as it was at the launch. */
    readonly source: CombatantState,
    readonly profile: AttackProfile,
    /** Thousandths. */
    readonly range: number,
    readonly canCritical: boolean,
    readonly canBlock: boolean,
    readonly targetId: number,
  ) {}
}
