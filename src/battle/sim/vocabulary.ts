/**
 * The words and limits that all battle code shares. Records, events and snapshots carry the values,
 * and code compares them across tables: a damage source "skill" is the blockable action "skill".
 *
 * Units: positions and distances are thousandths of a world unit, chances and ratios basis points
 * (10000 = 100 %), durations milliseconds in configuration and ticks inside a battle.
 */

type ValueOf<T> = T[keyof T];

const table = <const T extends Record<string, string | number>>(entries: T): Readonly<T> =>
  Object.freeze(entries);

/** Whether a table of words holds this value. */
export const isWordOf = (words: Readonly<Record<string, unknown>>, value: unknown): boolean =>
  Object.values(words).includes(value);

export const COMBAT_PERCENT_SCALE = 10000;
/** Attack speed: 10000 is one attack a second. */
export const COMBAT_RATE_SCALE = 10000;

/** World units that stand in for an attack range of 0 on actors whose zero range counts as melee. */
export const BATTLE_MELEE_CONTACT_RANGE = 60;
/** Taken off an animation event's time, so that an event on a tick's boundary falls on that tick. */
export const BATTLE_EVENT_TIME_TOLERANCE_MS = 0.5;

export const BATTLE_LIMITS = table({
  MaxActiveSkills: 5,
  MaxSources: 128,
  MaxContributions: 256,
  MaxTriggers: 64,
  MaxProcDepth: 4,
  MaxProcsPerTick: 128,
  MaxSummonGeneration: 3,
  MaxSummonsPerProc: 16,
  MaxActors: 512,
  MaxBuffs: 128,
  MaxProjectiles: 256,
  MaxDrops: 32,
});

/** Which phase of a skill an action timeline plays. */
export const BattleActionPhase = table({ Cast: 0, Descent: 1 });
export type BattleActionPhase = ValueOf<typeof BattleActionPhase>;

/** Code of an arcane projectile's delivery in the design tables. */
export enum ArcaneDeliveryType {
  Homing = 1,
  Instant = 2,
}

/** Code of an arcane projectile's target selection in the design tables. */
export enum ArcaneSelectionType {
  CurrentThenNearest = 1,
  Random = 2,
}

// Damage and combat.

/** Damage channel. */
export const BattleDamage = table({
  Physical: 'physical',
  Fire: 'fire',
  Frost: 'frost',
  Lightning: 'lightning',
  Poison: 'poison',
});
export type BattleDamage = ValueOf<typeof BattleDamage>;

/** Source tag of a damage request. */
export const BattleDamageSource = table({
  Attack: 'normal-attack',
  Skill: 'skill',
  Effect: 'effect',
  Reflected: 'reflected',
});
export type BattleDamageSource = ValueOf<typeof BattleDamageSource>;

/** Outcome of one damage resolution. */
export const BattleDamageOutcome = table({
  Applied: 'applied',
  None: 'no-damage',
  TargetDead: 'target-dead',
  Invincible: 'invincible',
  Immune: 'immune',
  Missed: 'missed',
  Blocked: 'blocked',
});
export type BattleDamageOutcome = ValueOf<typeof BattleDamageOutcome>;

/** Actions that a control effect can block. */
export const BattleAction = table({ Movement: 'movement', Attack: 'normal-attack', Skill: 'skill' });
export type BattleAction = ValueOf<typeof BattleAction>;

/** Target rank of an actor. */
export const BattleRank = table({
  Normal: 'normal',
  Elite: 'elite',
  SuperElite: 'super-elite',
  Summon: 'summon',
  Boss: 'boss',
  Leader: 'leader',
});
export type BattleRank = ValueOf<typeof BattleRank>;

/** Bosses and leaders come with a warning. */
export const isStrong = (rank: BattleRank | undefined): boolean =>
  rank === BattleRank.Boss || rank === BattleRank.Leader;

/** Team of an actor. */
export const BattleTeamId = table({ Player: 'player', Enemy: 'enemy' });
export type BattleTeamId = ValueOf<typeof BattleTeamId>;

/** Weapon type of an actor. */
export const BattleWeapon = table({ None: 'none', Sword: 'sword', Hammer: 'hammer', Axe: 'axe' });
export type BattleWeapon = ValueOf<typeof BattleWeapon>;

// Actors, stage and commands.

/** How an enemy enters the stage. */
export const BattleEntryKind = table({ Ground: 'ground', Descend: 'descend', Burrow: 'burrow', Fly: 'fly' });
export type BattleEntryKind = ValueOf<typeof BattleEntryKind>;

/** Movement kind of an actor. */
export const BattleMoveKind = table({ Ground: 'ground', Flying: 'flying' });
export type BattleMoveKind = ValueOf<typeof BattleMoveKind>;

/** How an enemy closes to attack. */
export const BattleAttackStrategy = table({ Approach: 'approach', Stationary: 'stationary', Kite: 'kite' });
export type BattleAttackStrategy = ValueOf<typeof BattleAttackStrategy>;

/** Wave progress state of the world. */
export const BattleProgress = table({
  Active: 'active',
  Waiting: 'waiting-next-wave',
  Completed: 'completed',
});
export type BattleProgress = ValueOf<typeof BattleProgress>;

/** Payload type of a battle command. */
export const BattleCommandType = table({
  CastSkill: 'cast-skill',
  TogglePendingSkill: 'toggle-pending-skill',
  CancelPendingSkill: 'cancel-pending-skill',
  SetAuto: 'set-auto',
  Move: 'move',
  Interact: 'interact',
});
export type BattleCommandType = ValueOf<typeof BattleCommandType>;

/** Delivery of an attack. */
export const BattleDelivery = table({
  Melee: 'melee',
  MeleeArea: 'melee-area',
  Piercing: 'piercing',
  Projectile: 'projectile',
  Homing: 'homing',
  Instant: 'instant',
});
export type BattleDelivery = ValueOf<typeof BattleDelivery>;

/** The moment for which a skill's target range is asked. */
export const BattleTargetPhase = table({ Cast: 'cast', Hit: 'hit', Approach: 'approach' });
export type BattleTargetPhase = ValueOf<typeof BattleTargetPhase>;

/** Whether a skill range is measured between body edges or between centres. */
export const BattleRangeMetric = table({ BodyGap: 'body-gap', Center: 'center' });
export type BattleRangeMetric = ValueOf<typeof BattleRangeMetric>;

/** Visual kind of an effect in the snapshot. */
export const BattleVisual = table({
  Spear: 'spear',
  Hammer: 'hammer',
  Axe: 'axe',
  Wave: 'wave',
  Fissure: 'fissure',
  Impact: 'impact',
  HitArea: 'hit-area',
  Arrow: 'arcane-arrow',
  Ice: 'arcane-ice',
  Lightning: 'arcane-lightning',
  Drop: 'arcane-drop',
});
export type BattleVisual = ValueOf<typeof BattleVisual>;

// Status effects.

/** Status tags of a buff. */
export const BattleStatus = table({
  Negative: 'negative',
  Bleeding: 'bleeding',
  Burning: 'burning',
  Poisoned: 'poisoned',
  Stunned: 'stunned',
  Frozen: 'frozen',
  Paralyzed: 'paralyzed',
  Silenced: 'silenced',
  Slow: 'slow',
  Vulnerable: 'vulnerable',
  HealingDisabled: 'healing-disabled',
  Invincible: 'invincible',
  Webbed: 'webbed',
  AttackLocked: 'normal-attack-locked',
});
export type BattleStatus = ValueOf<typeof BattleStatus>;

/** Behaviour of a buff. */
export const BattleBuffBehavior = table({
  Dot: 'periodic-damage',
  Control: 'action-restriction',
  Vulnerability: 'incoming-damage-modifier',
  Slow: 'attribute-rate-modifier',
  Attribute: 'passive-attribute-modifier',
  Weapon: 'passive-weapon-damage-modifier',
  NegativeImmunity: 'negative-buff-immunity',
  HealingProhibition: 'healing-prohibition',
  Invincible: 'damage-immunity',
});
export type BattleBuffBehavior = ValueOf<typeof BattleBuffBehavior>;

/** What a second application of the same buff does. */
export const BattleBuffStack = table({
  Refresh: 'refresh',
  Independent: 'independent',
  Ignore: 'ignore',
  Replace: 'replace',
});
export type BattleBuffStack = ValueOf<typeof BattleBuffStack>;

/** Which existing instances count as the same buff. */
export const BattleBuffScope = table({ Target: 'target', Source: 'source', Instance: 'instance' });
export type BattleBuffScope = ValueOf<typeof BattleBuffScope>;

/** Which strength wins on refresh. */
export const BattleBuffStrength = table({ Latest: 'latest', Strongest: 'strongest' });
export type BattleBuffStrength = ValueOf<typeof BattleBuffStrength>;

/** How a buff-duration reduction selects buffs. */
export const BattleBuffSelector = table({ Id: 'buff-id', Type: 'buff-type', Benefit: 'benefit-type' });
export type BattleBuffSelector = ValueOf<typeof BattleBuffSelector>;

/** Kind of a forced or skill movement, also the kind of an actor's current motion. */
export const BattleDisplacement = table({
  Leap: 'leap',
  Charge: 'charge',
  Pull: 'pull',
  KnockUp: 'knock-up',
  Knockback: 'knockback',
  Teleport: 'teleport',
});
export type BattleDisplacement = ValueOf<typeof BattleDisplacement>;

/** Kind of an immunity contribution. */
export const BattleImmunity = table({ Damage: 'damage', Status: 'status', Displacement: 'displacement' });
export type BattleImmunity = ValueOf<typeof BattleImmunity>;

/** Whether an attribute modifier is a basis-point ratio or a flat amount. */
export const BattleAttributeMode = table({ Percent: 'percent', Flat: 'flat' });
export type BattleAttributeMode = ValueOf<typeof BattleAttributeMode>;

// Skills.

/** Type of a skill node. */
export const BattleNodeType = table({ Active: 'active', Passive: 'passive', Arcane: 'arcane' });
export type BattleNodeType = ValueOf<typeof BattleNodeType>;

/** Executor key of a skill. */
export const BattleSkillExecutor = table({
  Melee: 'melee-single',
  MultiHit: 'stationary-multi-hit',
  Leap: 'leap-to-target',
  Charge: 'charge-to-target',
  Parabolic: 'parabolic-projectile',
  Hammer: 'falling-hammer',
  Wave: 'moving-rectangle-projectile',
  Summon: 'summon-clone',
  ServerAttributePassive: 'server-attribute-passive',
});
export type BattleSkillExecutor = ValueOf<typeof BattleSkillExecutor>;

/** Per-level skill fields. */
export const BattleSkillField = table({
  Cooldown: 'cooldownMs',
  Damage: 'damageMultiplierBasisPoints',
  CastRange: 'castRange',
  MovementDistance: 'movementDistance',
  ProjectileCount: 'projectileCount',
  Duration: 'durationMs',
  HitCount: 'hitCount',
  HealthRestore: 'healthRestoreBasisPoints',
  Slow: 'slowBasisPoints',
});
export type BattleSkillField = ValueOf<typeof BattleSkillField>;

/** Unit of a skill or buff parameter. */
export const BattleParameterUnit = table({
  Count: 'count',
  BasisPoints: 'basis-points',
  Milliseconds: 'milliseconds',
  WorldUnits: 'world-units',
});
export type BattleParameterUnit = ValueOf<typeof BattleParameterUnit>;

/** Special mechanic of a skill. */
export const BattleSkillMechanic = table({
  AirHit: 'air-hit',
  Pierce: 'pierce',
  ExpiryExplosion: 'expiry-explosion',
  DelayedWave: 'delayed-wave',
  HammerAirReach: 'hammer-air-reach',
  HammerVolley: 'hammer-volley',
  CastingInvincibility: 'casting-invincibility',
  RepeatCast: 'repeat-cast',
  HitArea: 'hit-area',
});
export type BattleSkillMechanic = ValueOf<typeof BattleSkillMechanic>;

/** Kind of a hit-area burst. */
export const BattleHitArea = table({
  Curse: 'curse-burst',
  Freeze: 'freeze-burst',
  Lightning: 'lightning-burst',
  Thunderstorm: 'thunderstorm-burst',
});
export type BattleHitArea = ValueOf<typeof BattleHitArea>;

/** How a skill modify operation changes a value. */
export const BattleModifyMode = table({ Add: 'add', AddRatio: 'add-ratio', Replace: 'replace' });
export type BattleModifyMode = ValueOf<typeof BattleModifyMode>;

/** Why a clone summon is removed. */
export const BattleSummonRemoval = table({
  Expired: 'expired',
  Dead: 'dead',
  OwnerLost: 'owner-lost',
  Replaced: 'replaced',
  Cleanup: 'cleanup',
});
export type BattleSummonRemoval = ValueOf<typeof BattleSummonRemoval>;

// Builds, trigger rules and conditional rules.

/** Origin of a build source. */
export const BattleOrigin = table({
  Hero: 'hero',
  Skill: 'skill',
  Equipment: 'equipment',
  Monster: 'monster',
  Arcane: 'arcane',
});
export type BattleOrigin = ValueOf<typeof BattleOrigin>;

/** Operation of a build attribute modifier. */
export const BattleModifier = table({
  Add: 'add',
  AddRatio: 'add-ratio',
  Multiply: 'multiply',
  Override: 'override',
});
export type BattleModifier = ValueOf<typeof BattleModifier>;

/** Event on which a trigger rule is checked. */
export const BattleTrigger = table({
  BeforeDamage: 'before-damage',
  Hit: 'hit',
  Hurt: 'hurt',
  Death: 'death',
});
export type BattleTrigger = ValueOf<typeof BattleTrigger>;

/** Effect of a trigger rule. */
export const BattleEffect = table({
  IgnoreDefense: 'ignore-defense',
  IgnoreBlock: 'ignore-block',
  DamageBonus: 'damage-bonus',
  Buff: 'buff',
  Heal: 'heal',
  Shield: 'shield',
  Teleport: 'teleport',
  Summon: 'summon',
  Damage: 'damage',
});
export type BattleEffect = ValueOf<typeof BattleEffect>;

/** Whom a trigger effect addresses. */
export const BattleEffectTarget = table({ Self: 'self', Opponent: 'opponent' });
export type BattleEffectTarget = ValueOf<typeof BattleEffectTarget>;

/** Event that adds a stack to a stacking conditional rule. */
export const BattleStackEvent = table({
  PhysicalHurt: 'physical-hurt',
  Block: 'block',
  Critical: 'critical',
});
export type BattleStackEvent = ValueOf<typeof BattleStackEvent>;

/** Kinds of contributions that a build source makes. */
export const BattleContribution = table({
  Attribute: 'attribute',
  AttackProfile: 'attack-profile',
  SkillParameter: 'skill-parameter',
  SkillLevel: 'skill-level',
  SummonAttribute: 'summon-attribute',
  InitialCooldown: 'initial-cooldown',
  Conditional: 'conditional',
  SkillMechanic: 'skill-mechanic',
  HealingBonus: 'healing-bonus',
  VictoryHealing: 'victory-healing',
  KnockbackReduction: 'knockback-reduction',
  OutgoingDamage: 'outgoing-damage',
  BodyScale: 'body-scale',
  BuffDurationReduction: 'received-buff-duration',
  BasicConversion: 'basic-conversion',
  ArcanePool: 'arcane-pool',
  ArcaneStart: 'arcane-start',
  ArcaneLevel: 'arcane-level',
  ArcaneDamageAttribute: 'arcane-damage-attribute',
  ArcanePickupAttribute: 'arcane-pickup-attribute',
  ArcanePierce: 'arcane-pierce',
  ArcaneFreezeVulnerability: 'arcane-freeze-vulnerability',
  ArcaneImmunityReflection: 'arcane-immunity-reflection',
  ArcaneHealDispel: 'arcane-heal-dispel',
  ArcaneAttackCast: 'arcane-attack-cast',
  ArcaneHealthCast: 'arcane-health-cast',
  ArcaneNegativeImmunity: 'arcane-negative-immunity',
  ArcanePickupHealing: 'arcane-pickup-healing',
  ArcaneExtraDrop: 'arcane-extra-drop',
  ArcaneStartingDrop: 'arcane-starting-drop',
  Immunity: 'immunity',
  Trigger: 'trigger',
});
export type BattleContribution = ValueOf<typeof BattleContribution>;

/** Kinds of conditional rules. */
export const BattleCondition = table({
  DamageBonus: 'conditional-damage',
  LowHealthCritical: 'low-health-critical',
  CriticalBuff: 'critical-buff',
  LowHealthAttribute: 'low-health-attribute',
  StackAttribute: 'stack-attribute',
  RangedEvasion: 'ranged-evasion',
  CastingReduction: 'casting-reduction',
  CriticalStreak: 'critical-streak',
  RankAttribute: 'rank-attribute',
  KillDamage: 'kill-damage',
  CriticalTradeoff: 'critical-tradeoff',
  ReleaseHealing: 'release-healing',
  KillHealing: 'kill-healing',
  HitBuff: 'hit-buff',
  UniqueHitDot: 'unique-hit-dot',
  SkillLifeSteal: 'skill-life-steal',
  SuppressDeathSummons: 'suppress-death-summons',
  AfterSkillBlock: 'after-skill-block',
  StatusLifeSteal: 'status-life-steal',
  MaximumHealthDamage: 'maximum-health-damage',
  ExtraDirectDamage: 'extra-direct-damage',
  BlockReflection: 'block-reflection',
  Execute: 'execute',
  SwordCombo: 'sword-combo',
  AxeAttack: 'axe-attack',
  HammerSplash: 'hammer-splash',
});
export type BattleCondition = ValueOf<typeof BattleCondition>;

// Arcanes.

/** Cast mode of an arcane. */
export const BattleArcaneMode = table({
  Projectile: 'projectile',
  OnHitDot: 'on-hit-dot',
  Heal: 'heal',
  SelfBuff: 'self-buff',
  TargetBuff: 'target-buff',
});
export type BattleArcaneMode = ValueOf<typeof BattleArcaneMode>;

/** Which value an arcane weakening lowers. */
export const BattleArcaneWeakening = table({ Damage: 'damage', Duration: 'duration', Healing: 'healing' });
export type BattleArcaneWeakening = ValueOf<typeof BattleArcaneWeakening>;

/** Target selection of an arcane projectile. */
export const BattleSelection = table({ CurrentThenNearest: 'current-then-nearest', Random: 'random' });
export type BattleSelection = ValueOf<typeof BattleSelection>;

/** Operation types of a skill. */
export const BattleSkillOperation = table({
  Damage: 'damage',
  ConvertDamage: 'convert-damage',
  ApplyBuff: 'apply-buff',
  MaintainBuff: 'maintain-buff',
  ModifyDamage: 'modify-damage',
  ModifyHitPattern: 'modify-hit-pattern',
  IgnoreDefense: 'ignore-defense',
  IgnoreBlock: 'ignore-block',
  ModifyCast: 'modify-cast',
  ModifyTargeting: 'modify-targeting',
  AreaDamage: 'add-area-damage',
  ChargeHits: 'add-charge-hits',
  Projectile: 'add-projectile',
  Pull: 'pull',
  HealOnKill: 'heal-on-kill',
  Summon: 'summon',
  ModifySummon: 'modify-summon',
  SummonBuff: 'apply-summon-buff',
  ConditionalDamage: 'conditional-damage-bonus',
});
export type BattleSkillOperation = ValueOf<typeof BattleSkillOperation>;
