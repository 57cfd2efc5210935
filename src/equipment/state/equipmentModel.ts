import { GameError } from '../../base/gameError';
import { Observable } from '../../core/observable';
import { sentenceOf } from '../../core/sentenceOf';
import { SourceModel } from '../../core/sourceModel';
import { text } from '../../core/text/text';
import { equipmentRefusal } from './commandRules';
import type { EquipmentDataSource } from './dataSource';
import {
  EMPTY_EQUIPMENT,
  type EquipmentCommand,
  type EquipmentResult,
  type EquipmentSnapshot,
} from './equipmentContracts';

/** What the model needs of the data source. */
export type EquipmentSource = Pick<
  EquipmentDataSource,
  'epoch' | 'prepare' | 'read' | 'subscribe' | 'execute' | 'markSeen'
>;

export interface EquipmentReceipt {
  readonly sequence: number;
  readonly command: EquipmentCommand;
  readonly result: EquipmentResult;
}

export interface EquipmentOperation {
  readonly busy: boolean;
  /** Nothing while idle or reading everything anew. */
  readonly pendingKind?: EquipmentCommand['kind'];
  /** Why the last command failed, "" when it did not. */
  readonly error: string;
  /** Of the last command that was done. */
  readonly receipt: EquipmentReceipt | null;
}

const IDLE: EquipmentOperation = { busy: false, error: '', receipt: null };

/** Sends one equipment command at a time, and only those that can succeed by what is known. */
export class EquipmentModel extends SourceModel<EquipmentSnapshot, EquipmentSource> {
  readonly operation = new Observable(IDLE);
  private sequence = 0;

  constructor() {
    super(EMPTY_EQUIPMENT);
  }

  async initialize({ source }: { readonly source: EquipmentSource }): Promise<void> {
    this.connect(source);
    const outcome = await this.load(() => source.prepare());
    if (outcome && 'error' in outcome) this.fail(outcome.error);
  }

  markSeen(id: string): void {
    const { ready, items } = this.state.value;
    if (ready && items.some((item) => item.id === id && item.isNew)) this.source?.markSeen(id);
  }

  async execute(command: EquipmentCommand): Promise<void> {
    if (!this.source || this.refusesWork()) return;
    const refusal = equipmentRefusal(command, this.state.value);
    if (refusal) return this.fail(refusal);
    this.begin(command.kind);
    const outcome = await this.run((source, isCurrent) =>
      source.execute(command, () => {
        if (!isCurrent()) throw new GameError(text('account_connection_lost'));
        this.refresh();
        const changed = equipmentRefusal(command, this.state.value);
        if (changed) throw new GameError(changed);
      }),
    );
    if (!outcome) return;
    if ('error' in outcome) return this.fail(outcome.error);
    const receipt = { sequence: ++this.sequence, command, result: outcome.result };
    this.operation.value = { busy: false, error: '', receipt };
  }

  /** Reads the tables and all of the player's equipment again. */
  async reload(): Promise<void> {
    if (!this.source || this.refusesWork()) return;
    this.begin();
    const outcome = await this.load((source) => source.prepare());
    if (!outcome) return;
    if ('error' in outcome) this.fail(outcome.error);
    else this.operation.value = { ...this.operation.value, busy: false };
  }

  protected override overtaken(): void {
    this.operation.value = IDLE;
  }

  /** What is known may be older than the end of someone else's request, so it is read again first. */
  private refusesWork(): boolean {
    if (!this.operation.value.busy) this.refresh();
    if (!this.operation.value.busy && !this.state.value.strength?.pending) return false;
    this.showToast(text('equipment_busy'));
    return true;
  }

  private begin(pendingKind?: EquipmentCommand['kind']): void {
    this.operation.value = { busy: true, pendingKind, error: '', receipt: this.operation.value.receipt };
  }

  private fail(error: unknown): void {
    this.operation.value = { busy: false, error: sentenceOf(error), receipt: this.operation.value.receipt };
  }
}
