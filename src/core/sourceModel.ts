import { Generation } from '../base/generation';
import type { Undo } from '../base/undo';
import { ModelBase } from './models';
import { Observable } from './observable';

/** A feature's state as read at one moment, with the number of the account session it belongs to. */
export interface SessionState {
  readonly epoch: number;
}

/** Where a model reads the state of its feature and hears of changes. */
export interface StateSource<S extends SessionState> {
  /** The present session; asked often, so it must cost nothing. */
  readonly epoch: number;
  read(): S;
  subscribe(listener: () => void): Undo;
}

/** How a piece of work ended; null when something newer has taken its place, which needs no answer. */
export type Outcome<T> = { readonly result: T } | { readonly error: unknown } | null;

/**
 * The model of a feature whose state lives on the server: publishes what the source reads and runs one piece
 * of work at a time.
 *
 *     async execute(command: LampCommand): Promise<void> {
 *       if (this.busy.value) return this.showToast(text('lamp_busy'));
 *       this.busy.value = true;
 *       const outcome = await this.run((source) => source.execute(command));
 *       if (!outcome) return;
 *       this.busy.value = false;
 *       if ('error' in outcome) this.showToast(sentenceOf(outcome.error));
 *     }
 *     protected override overtaken(): void {
 *       this.busy.value = false;
 *     }
 */
export abstract class SourceModel<S extends SessionState, Source extends StateSource<S>> extends ModelBase {
  readonly state: Observable<S>;
  protected source: Source | null = null;
  private readonly changes = new Generation();
  private readonly readings = new Generation();
  private unsubscribe: Undo = () => {};

  constructor(nothingKnown: S) {
    super();
    this.state = new Observable(nothingKnown);
  }

  /** The work under way no longer counts, because its session or its source is gone: show that none is. */
  protected abstract overtaken(): void;

  /** Follows this source from now on, in place of any earlier one. */
  protected connect(source: Source): void {
    this.disconnect();
    this.source = source;
    this.overtaken();
    this.unsubscribe = source.subscribe(() => this.refresh());
    this.refresh();
  }

  refresh(): void {
    if (!this.source) return;
    const state = this.source.read();
    if (state.epoch !== this.state.value.epoch) {
      this.changes.next();
      this.overtaken();
    }
    this.state.value = state;
  }

  /**
   * Changes something. The state is read again before the outcome is told. `isCurrent` lets work that waits for
   * several things stop in between.
   */
  protected run<T>(work: (source: Source, isCurrent: () => boolean) => Promise<T>): Promise<Outcome<T>> {
    return this.outcomeOf(this.changes.next(), work);
  }

  /** Only reads: a newer reading or change takes its place, but it never takes that of a change. */
  protected load<T>(work: (source: Source) => Promise<T>): Promise<Outcome<T>> {
    const [unchanged, newest] = [this.changes.current(), this.readings.next()];
    return this.outcomeOf(() => unchanged() && newest(), work);
  }

  private async outcomeOf<T>(
    newest: () => boolean,
    work: (source: Source, isCurrent: () => boolean) => Promise<T>,
  ): Promise<Outcome<T>> {
    const { source } = this;
    if (!source) return null;
    const { epoch } = source;
    const isCurrent = () => newest() && source.epoch === epoch;
    let outcome: Outcome<T>;
    try {
      outcome = { result: await work(source, isCurrent) };
    } catch (error) {
      outcome = { error };
    }
    // Also tells of a session that ended without a word.
    if (newest()) this.refresh();
    return isCurrent() ? outcome : null;
  }

  override dispose(): void {
    super.dispose();
    this.disconnect();
    this.source = null;
  }

  private disconnect(): void {
    this.changes.next();
    this.unsubscribe();
    this.unsubscribe = () => {};
  }
}
