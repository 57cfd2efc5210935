import type { ApplicationLogger } from '../../core/logger';
import type { BattleFrame, FixedStepClockOptions } from './battleClock';
import type { BattleDefinition } from './definition';
import type { BattleEventBus } from './eventBus';
import type { BattleSnapshot, Point } from './snapshot';

export interface BattleRequest {
  /** Decimal text of a 64-bit id. */
  readonly battleId: string;
  readonly stageId: number;
  /** Unsigned, 32 bits. */
  readonly seed: number;
  readonly localPlayerId: string | number;
}

export type BattleCommandPayload =
  | { readonly type: 'cast-skill'; readonly skillId: number; readonly targetId?: number }
  | { readonly type: 'toggle-pending-skill' | 'cancel-pending-skill'; readonly skillId: number }
  | { readonly type: 'set-auto'; readonly enabled: boolean }
  | { readonly type: 'move'; readonly axis: number }
  | { readonly type: 'interact' };

export interface BattleCommand {
  /** Orders the commands of one tick. */
  readonly sequence: number;
  /** The command is applied when this tick begins. */
  readonly tick: number;
  readonly actorId: number;
  /** "local" for commands made on this device. */
  readonly source: string;
  readonly payload: BattleCommandPayload;
}

export interface BattleConfigLoader {
  load(request: BattleRequest): Promise<BattleDefinition>;
}

export interface BattleAssetPort {
  preload(definition: BattleDefinition): Promise<void>;
  /** May be called while a preload still runs. */
  release(definition: BattleDefinition): void;
}

export interface BattleWorldPort {
  initialize(request: BattleRequest, definition: BattleDefinition, events: BattleEventBus): void;
  applyCommand(command: BattleCommand): void;
  fixedUpdate(frame: BattleFrame): void;
  snapshot(): BattleSnapshot;
  shutdown(reason: string): void;
}

export interface BattleRenderInfo {
  readonly frameDeltaSeconds: number;
  readonly interpolationAlpha: number;
}

/** One line of a reward; the battle only passes it on. */
export interface RewardItem {
  readonly baseId: number;
  readonly name: string;
  /** Decimal text. */
  readonly count: string;
  readonly quality: number;
  readonly level: number;
  /** Path in the "common" bundle; looked up in the item tables when absent. */
  readonly icon?: string;
}

export interface AppearanceAttachment {
  readonly slotName: string;
  readonly attachmentName: string;
  readonly bundle: string;
  readonly texturePath: string;
}

/** What the hero looks like; the battle only passes it on. */
export interface CharacterAppearance {
  readonly modelId: number | string;
  readonly skeletonKey: string;
  /** Equal for equal looks. */
  readonly key: string;
  readonly attachments: readonly AppearanceAttachment[];
  readonly hiddenSlots: readonly string[];
}

export interface BattlePresentationPort {
  /** Gives the actors the timelines that their animations have. */
  prepareDefinition?(definition: BattleDefinition): BattleDefinition | undefined;
  attach(events: BattleEventBus): void;
  render(snapshot: BattleSnapshot, info: BattleRenderInfo): void;
  detach(): void;

  /** Real frame time to the time that passes in the battle. */
  advanceFrame(frameSeconds: number): number;
  setPlaybackState(speed: number, paused: boolean): void;
  setShakeEnabled(enabled: boolean): void;
  showRewardDrops(drop: { readonly position: Point; readonly rewards: readonly RewardItem[] }): void;
  finishRewardDrops(): void;
  isVictoryPresentationComplete(): boolean;
}

export interface BattleNetworkPort {
  connect(battleId: string, onRemoteCommand: (command: BattleCommand) => void): Promise<void>;
  send(command: BattleCommand): void;
  disconnect(): void;
}

export interface BattleRuntimeFactory {
  create(
    definition: BattleDefinition,
    isCancelled: () => boolean,
    playerAppearance?: CharacterAppearance,
  ): { readonly assets: BattleAssetPort; readonly presentation: BattlePresentationPort };
}

export interface BattleSessionDependencies {
  readonly config: BattleConfigLoader;
  readonly assets: BattleAssetPort;
  readonly world: BattleWorldPort;
  /** The session needs only the part that draws. */
  readonly presentation: Pick<BattlePresentationPort, 'prepareDefinition' | 'attach' | 'render' | 'detach'>;
  readonly network?: BattleNetworkPort;
  readonly logger?: ApplicationLogger;
  readonly clock: FixedStepClockOptions;
}
