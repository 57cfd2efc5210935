import type { CombatConfig } from '../rules/config/combatConfig';
import type { BuildSource } from '../rules/loadout/build';
import type { SkillLoadoutEntry } from '../rules/skills/skillPlans';
import type { AttackProfile } from './attackProfile';
import type { CombatAttributeRecord } from './attributes';
import { DEFAULT_STEP_SECONDS } from './battleClock';
import type {
  BattleAttackStrategy,
  BattleEntryKind,
  BattleMoveKind,
  BattleRank,
  BattleWeapon,
} from './vocabulary';

export interface ActionTimeline {
  readonly animation: string;
  readonly durationMs: number;
  /** Strictly rising, none after the end. */
  readonly hitTimesMs?: readonly number[];
  /** Clips played one after another; they fill the whole duration. */
  readonly clips?: readonly ActionClip[];
  readonly landingAction?: ActionTimeline;
}

interface ActionClip {
  readonly animation: string;
  readonly startMs: number;
  readonly durationMs: number;
}

export interface AttackTimeline extends ActionTimeline {
  readonly hitTimesMs: readonly number[];
}

export interface StageEntry {
  readonly kind: BattleEntryKind;
  /** On which side of the hero. */
  readonly side: 1 | -1;
  readonly ranged: boolean;
}

/** The hero, an enemy of a wave, or a monster that can be summoned. Lengths are world units. */
export interface StageActorConfig {
  readonly displayName: string;
  readonly prefabKey: string;
  readonly level: number;
  readonly spawnX: number;
  readonly attributes: CombatAttributeRecord;
  /** 10000 = 100 % */
  readonly modelSize?: number;
  readonly spawnOffsetMs?: number;
  readonly spawnBatchIndex?: number;
  readonly spawnSide?: 'left' | 'right';
  readonly targetRank?: BattleRank;
  /** The server's id, told when the actor dies. */
  readonly externalId?: string;
  readonly moveKind?: BattleMoveKind;
  readonly attackStrategy?: BattleAttackStrategy;
  readonly weaponType?: BattleWeapon;
  readonly entry?: StageEntry;
  readonly initialShield?: number;
  readonly bodyWidth?: number;
  readonly bodyHeight?: number;
  readonly zeroRangeIsMelee?: boolean;
  readonly immuneKnockUp?: boolean;
  readonly immuneKnockback?: boolean;
  readonly canCritical?: boolean;
  readonly canBeBlocked?: boolean;
  readonly attackProfile?: AttackProfile;
  readonly basicAttackActions?: readonly AttackTimeline[];
  /** By skill id. */
  readonly skillActions?: Readonly<Record<string, ActionTimeline>>;
  readonly skills?: readonly SkillLoadoutEntry[];
  readonly startSkillsOnCooldown?: boolean;
  readonly arcaneLoadout?: readonly number[];
  readonly buildSources?: readonly BuildSource[];
}

export interface StageWave {
  readonly enemies: readonly StageActorConfig[];
  /** The wave waits until the hero has come this far. */
  readonly advanceToX?: number;
  /** Enemies walk in from the edges of the hero's view. */
  readonly edgeEntry?: { readonly viewportWidth: number; readonly margin: number; readonly spacing: number };
}

export interface SideScrollStageConfig {
  readonly kind: 'side-scroll-v1';
  readonly stageTitle: string;
  /** The ground line. */
  readonly laneY: number;
  readonly interWaveDelayTicks: number;
  readonly player: StageActorConfig;
  /** Where arcane drops fall, ahead of the hero, and when they are collected. */
  readonly arcanePickup?: { readonly distanceAhead: number; readonly collectDelayMs: number };
  /** Monsters that can be summoned, by id. */
  readonly monsters?: Readonly<Record<string, StageActorConfig>>;
  readonly waves: readonly StageWave[];
}

export interface BattleDefinition {
  readonly stageId: number;
  readonly worldWidth: number;
  readonly worldHeight: number;
  readonly infiniteHorizontal?: boolean;
  readonly fixedStepSeconds?: number;
  readonly combatConfig?: CombatConfig;
  readonly payload: SideScrollStageConfig;
}

export const stepSecondsOf = ({ fixedStepSeconds }: BattleDefinition): number =>
  fixedStepSeconds ?? DEFAULT_STEP_SECONDS;
