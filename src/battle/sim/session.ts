import { isNonNegativeInteger } from '../../base/checks';
import { Generation } from '../../base/generation';
import { type BattleFrame, FixedStepClock } from './battleClock';
import type { BattleDefinition } from './definition';
import { BattleEventBus } from './eventBus';
import type { BattleCommand, BattleRequest, BattleSessionDependencies, BattleWorldPort } from './ports';
import type { BattleSnapshot } from './snapshot';
import { BattleCommandType } from './vocabulary';

export type BattleSessionState =
  | 'idle'
  | 'loading'
  | 'running'
  | 'paused'
  /** A result is there; nothing moves any more. */
  | 'settling'
  | 'stopped'
  | 'disposed';

/** Loads one battle, advances its world in fixed steps and shows it. */
export class BattleSession {
  readonly events: BattleEventBus;
  private readonly clock: FixedStepClock;
  private currentState: BattleSessionState = 'idle';
  private request: BattleRequest | null = null;
  private definition: BattleDefinition | null = null;
  private commands: BattleCommand[] = [];
  /** Every start and stop begins a new one, and thereby cancels a start that still waits for something. */
  private readonly generation = new Generation();
  private loading = false;
  private preloading = false;
  private connecting = false;
  private completionPending = false;
  private advancingWorld = false;
  /** What a battle that was stopped in the middle of a tick leaves to its end. */
  private afterStep: (() => void) | null = null;
  private cachedSnapshot: BattleSnapshot | null = null;

  constructor(private readonly dependencies: BattleSessionDependencies) {
    this.clock = new FixedStepClock(dependencies.clock);
    this.events = new BattleEventBus(() => this.clock.tick);
    this.events.subscribe('battle/completed', () => {
      this.completionPending = true;
    });
  }

  get state(): BattleSessionState {
    return this.currentState;
  }

  get tick(): number {
    return this.clock.tick;
  }

  private get isUnderWay(): boolean {
    return this.currentState === 'running' || this.currentState === 'paused';
  }

  async start(request: BattleRequest): Promise<void> {
    if (this.loading) throw new Error('Previous battle loading is still finishing');
    if (this.currentState !== 'idle' && this.currentState !== 'stopped')
      throw new Error(`Cannot start battle session from state: ${this.currentState}`);
    this.request = request;
    this.loading = true;
    const isCurrent = this.generation.next();
    try {
      await this.load(request, () => !isCurrent());
    } catch (error) {
      if (isCurrent()) this.failWith('start', error, 'Battle session failed to start.');
      throw error;
    } finally {
      this.loading = false;
    }
  }

  private async load(request: BattleRequest, isCancelled: () => boolean): Promise<void> {
    const { config, assets, presentation, world, network, logger } = this.dependencies;
    const check = () => {
      if (isCancelled()) throw new Error('Battle loading cancelled');
    };
    this.completionPending = false;
    this.cachedSnapshot = null;
    this.transitionTo('loading');

    const definition = await config.load(request);
    check();
    this.definition = definition;

    this.preloading = true;
    try {
      await assets.preload(definition);
    } finally {
      this.preloading = false;
      // Whoever cancelled left this to us, since the preload was still under way.
      if (isCancelled()) this.cleanUp(() => assets.release(definition));
    }
    check();

    const { fixedStepSeconds } = definition;
    if (fixedStepSeconds && Math.abs(fixedStepSeconds - this.clock.stepSeconds) > Number.EPSILON) {
      logger?.warn('Battle clock differs from config; composition root wins.', {
        definition: fixedStepSeconds,
        runtime: this.clock.stepSeconds,
      });
    }
    this.clock.reset();
    this.commands = [];
    const prepared = presentation.prepareDefinition?.(definition) ?? definition;
    check();
    presentation.attach(this.events);
    world.initialize(request, prepared, this.events);
    check();

    this.connecting = true;
    try {
      await network?.connect(request.battleId, (command) => this.enqueue(command));
    } finally {
      this.connecting = false;
      if (isCancelled()) this.cleanUp(() => network?.disconnect());
    }
    check();
    this.transitionTo('running');
  }

  /** Advances the battle by a frame's time and draws it. */
  update(frameSeconds: number): void {
    if (this.currentState !== 'running') return;
    try {
      const advance = this.clock.advance(frameSeconds, (frame) => this.step(frame));
      if (!this.isUnderWay) return;
      if (advance.droppedSeconds > 0)
        this.dependencies.logger?.warn('Battle fixed-step backlog was dropped.', advance);
      this.dependencies.presentation.render(this.snapshot()!, {
        frameDeltaSeconds: frameSeconds,
        interpolationAlpha: advance.interpolationAlpha,
      });
      if (this.completionPending && this.currentState === 'running') this.transitionTo('settling');
    } catch (error) {
      // Whoever has stopped the battle hears no more of it.
      if (this.isUnderWay) this.failWith('update', error, 'Battle session update failed.');
      else this.dependencies.logger?.error('Battle session update failed.', error);
    }
  }

  private step(frame: BattleFrame): void {
    this.cachedSnapshot = null;
    this.advancingWorld = true;
    try {
      this.flushCommands(frame.tick);
      // A listener may have stopped the battle by now. One that paused it did so from the next frame on:
      // the ticks of this one are counted already.
      if (this.isUnderWay) this.dependencies.world.fixedUpdate(frame);
    } finally {
      this.advancingWorld = false;
      this.events.isSilent = false;
      this.afterStep?.();
      this.afterStep = null;
    }
  }

  private flushCommands(tick: number): void {
    while (this.commands.length > 0 && this.commands[0]!.tick <= tick)
      this.dependencies.world.applyCommand(this.commands.shift()!);
  }

  /** Outside a running or paused battle, commands are dropped. */
  enqueue(command: BattleCommand): void {
    if (!this.isUnderWay) return;
    const { tick, sequence, actorId, payload } = command;
    const wellFormed =
      isNonNegativeInteger(tick) && isNonNegativeInteger(sequence) && isNonNegativeInteger(actorId);
    if (!wellFormed || (payload.type === BattleCommandType.Move && !Number.isFinite(payload.axis)))
      throw new Error('Invalid battle command');
    this.commands.push(command);
    this.commands.sort((a, b) => a.tick - b.tick || a.sequence - b.sequence);
    if (command.source === 'local') this.dependencies.network?.send(command);
  }

  pause(): void {
    if (this.currentState === 'running') this.transitionTo('paused');
  }

  resume(): void {
    if (this.currentState === 'paused') this.transitionTo('running');
  }

  /** The same record until the next tick has run; in the middle of a tick, the world as it is. */
  snapshot(): BattleSnapshot | null {
    if (!this.isUnderWay && this.currentState !== 'settling') return null;
    const { world } = this.dependencies;
    if (this.advancingWorld) return world.snapshot();
    this.cachedSnapshot ??= world.snapshot();
    return this.cachedSnapshot;
  }

  stop(reason = 'player-exit'): void {
    if (['idle', 'stopped', 'disposed'].includes(this.currentState)) return;
    this.generation.next();
    const { network, presentation, world, assets } = this.dependencies;
    const { request, definition, preloading } = this;
    if (!this.connecting) this.cleanUp(() => network?.disconnect());
    this.cleanUp(() => presentation.detach());
    const endWorld = () => {
      if (request && definition) this.cleanUp(() => world.shutdown(reason));
      if (definition && !preloading) this.cleanUp(() => assets.release(definition));
    };
    if (this.advancingWorld) this.afterStep = endWorld;
    else endWorld();

    this.commands = [];
    this.cachedSnapshot = null;
    this.request = null;
    this.definition = null;
    this.completionPending = false;
    this.transitionTo('stopped', reason);
  }

  dispose(): void {
    if (this.currentState === 'disposed') return;
    this.stop('replaced');
    this.transitionTo('disposed');
    this.events.clear();
  }

  /** One failing step must not keep the others from cleaning up. */
  private cleanUp(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.dependencies.logger?.warn('Battle cleanup failed', error);
    }
  }

  private failWith(phase: 'start' | 'update', error: unknown, text: string): void {
    this.events.emit('runtime/error', { phase, error });
    this.dependencies.logger?.error(text, error);
    this.stop('runtime-error');
  }

  private transitionTo(state: BattleSessionState, reason?: string): void {
    const previous = this.currentState;
    if (previous === state) return;
    this.currentState = state;
    this.events.isSilent = false;
    this.events.emit('session/state-changed', { previous, current: state, reason });
    // The rest of a tick that was stopped in its middle is no part of the battle any more.
    this.events.isSilent = this.advancingWorld && !this.isUnderWay;
  }
}

/** Makes sessions that differ only in their world. */
export class BattleCompositionRoot {
  constructor(
    private readonly dependencies: Omit<BattleSessionDependencies, 'world'> & {
      readonly createWorld: () => BattleWorldPort;
    },
  ) {}

  createSession(): BattleSession {
    const { createWorld, ...dependencies } = this.dependencies;
    return new BattleSession({ ...dependencies, world: createWorld() });
  }
}
