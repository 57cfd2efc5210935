import { GameError } from '../../base/gameError';
import { Generation } from '../../base/generation';
import { EventTrigger } from '../../core/events';
import { Observable } from '../../core/observable';
import { Owner } from '../../core/owner';
import { byId } from '../../core/tableRows';
import { text } from '../../core/text/text';
import type { t_reward } from '../../net/schema/common';
import type { MonsterAttackRow, MonsterRow } from '../admission/buildSources';
import { protocolPositiveId } from '../admission/protocolNumbers';
import type { StageAccount, StageAdmission } from '../admission/stageAdmission';
import type { AdmittedBattleReporter } from './battleReporter';
import { readHeroTables, type Tables } from './battleTables';
import { createBattleEntry, type StageBattleEntry } from './stageBattleEntry';
import type { ModeName, StageGateway } from './stageGateway';

export interface ModeState {
  /** The server has told of the mode since the connection began. */
  readonly ready: boolean;
  /** A load, an entry or another request is under way. */
  readonly busy: boolean;
}

/** The row of a stage or of a dungeon. */
interface Place {
  readonly id: number;
  readonly name: string;
}

type MonsterInfo = MonsterRow & { readonly id: number };

/** Knows what the page of a game mode shows, and takes the player into one battle at a time. */
export abstract class ModeClient<
  M extends ModeName,
  S extends ModeState,
  P extends Place,
  R extends AdmittedBattleReporter<M>,
> extends Owner {
  readonly state: Observable<S>;
  protected monsters: ReadonlyMap<number, MonsterInfo> = new Map();
  /** Of the battle that was not settled yet. */
  protected active: R | null = null;
  private attacks: ReadonlyMap<number, MonsterAttackRow> = new Map();
  private loading: Promise<void> | null = null;
  private readonly entries = new Generation();

  constructor(
    nothingKnown: S,
    protected readonly gateway: StageGateway<M>,
    protected readonly tables: Tables,
    private readonly account: () => StageAccount,
  ) {
    super();
    this.state = new Observable(nothingKnown);
    this.own(gateway.onLateEnter((admission) => void this.abandon(admission as StageAdmission)));
    this.own(
      gateway.onConnection((connected) => {
        if (connected) void Promise.resolve(this.loading).then(() => this.load());
        else this.disconnected();
      }),
    );
  }

  protected abstract readonly tag: string;
  /** Reads the tables and asks the server; `isCurrent` tells whether anybody still waits for it. */
  protected abstract read(isCurrent: () => boolean): Promise<void>;
  protected abstract loadFailed(error: unknown): void;
  /** What the server said no longer holds. */
  protected abstract disconnected(): void;
  /** Throws when the player may not enter. Asked before and after the preparations. */
  protected abstract requireEntry(place: P): void;
  protected abstract requestEntry(id: number): Promise<StageAdmission>;
  protected abstract createReporter(battleId: string, admission: StageAdmission, finished: () => void): R;

  load(): Promise<void> {
    if (this.disposed) return Promise.resolve();
    this.loading ??= this.busily((isCurrent) =>
      this.read(isCurrent).catch((error) => {
        if (isCurrent()) this.loadFailed(error);
      }),
    ).finally(() => {
      this.loading = null;
    });
    return this.loading;
  }

  /** Gives up the entry that is under way, or the battle that came of it. */
  cancelEntry(): void {
    this.entries.next();
    this.setBusy(false);
    this.active?.dispose();
  }

  /** Settles an admission that nobody will fight, so that the server does not keep it open. */
  async abandon(admission: StageAdmission): Promise<void> {
    try {
      const battleId = protocolPositiveId(admission.battle_id, 'battle');
      if (battleId !== this.active?.battleId) await this.createReporter(battleId, admission, () => {}).quit();
    } catch (error) {
      console.error(`[${this.tag}] admission cleanup failed`, error);
    }
  }

  override dispose(): void {
    if (this.disposed) return;
    super.dispose();
    this.entries.next();
    this.active?.dispose();
  }

  /** The battle that the server admits. What it takes from the player is the server's business. */
  protected async enterPlace(place: P, isWanted: () => boolean): Promise<StageBattleEntry<R>> {
    this.setBusy(true);
    const isConnected = this.sameConnection();
    const isNewest = this.entries.next();
    const isAlive = () => !this.disposed && isConnected() && isNewest() && isWanted();
    const requireAlive = () => {
      if (!isAlive()) throw new GameError(text('account_connection_lost'));
    };
    const finished = () => {
      this.active = null;
      // A new connection loads by itself; without one there is nobody to ask.
      if (isConnected()) void this.load();
    };
    let admission: StageAdmission | null = null;
    try {
      this.requireEntry(place);
      const hero = await readHeroTables(this.tables);
      requireAlive();
      await this.prepareEntry();
      requireAlive();
      this.requireEntry(place);
      admission = await this.requestEntry(place.id);
      requireAlive();
      const { monsters, attacks } = this;
      const entry = createBattleEntry(
        admission,
        place,
        this.account(),
        { ...hero, monsters, attacks },
        (id) => this.createReporter(id, admission!, finished),
      );
      this.active = entry.reporter;
      return entry;
    } catch (error) {
      if (admission && isConnected()) await this.abandon(admission);
      if (isAlive()) this.entryFailed(error, admission);
      throw error;
    } finally {
      if (isConnected() && isNewest()) this.setBusy(false);
    }
  }

  /** Refuses the entry by its error. */
  protected async prepareEntry(): Promise<void> {}

  /** Whoever asked for the entry hears of it as well. */
  protected entryFailed(_error: unknown, _admission: StageAdmission | null): void {}

  /** Ready, and nothing else is under way. */
  protected get isFree(): boolean {
    const { ready, busy } = this.state.value;
    return !this.disposed && ready && !busy && !this.active;
  }

  protected change(change: Partial<S>): void {
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  /** `isCurrent` ends with the connection: what was asked before has no answer that counts. */
  protected async busily<T>(work: (isCurrent: () => boolean) => Promise<T>): Promise<T> {
    const isConnected = this.sameConnection();
    this.setBusy(true);
    try {
      return await work(() => !this.disposed && isConnected());
    } finally {
      if (isConnected()) this.setBusy(false);
    }
  }

  /** The player has left the page that asked for them: they are told like all others. */
  protected tellLate(rewards: readonly t_reward[] = []): void {
    if (this.disposed && rewards.length > 0) EventTrigger.dispatch('OnUntoldRewards', rewards);
  }

  protected async readMonsters(): Promise<void> {
    const [monsters, attacks] = await Promise.all([
      this.tables.read<MonsterInfo>('base_monster'),
      this.tables.read<MonsterAttackRow & { readonly id: number }>('base_monster_attack'),
    ]);
    this.monsters = byId(monsters);
    this.attacks = byId(attacks);
  }

  private setBusy(busy: boolean): void {
    this.change({ busy } as Partial<S>);
  }

  private sameConnection(): () => boolean {
    const { epoch } = this.gateway;
    return () => epoch === this.gateway.epoch;
  }
}
