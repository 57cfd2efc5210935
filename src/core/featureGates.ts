import { isPositiveInteger } from '../base/checks';
import { Observable } from './observable';
import { text } from './text/text';

/** Ids of base_func_open. */
export enum FeatureId {
  Talent = 1,
  Skill = 2,
  EquipmentStrength = 3,
  Shop = 4,
  Camp = 5,
  GoldDungeon = 6,
  StrengthDungeon = 7,
}

/** How the buttons of a closed feature look. */
export enum ClosedFeatureStyle {
  /** Invisible, and a touch says nothing. */
  Hidden = 0,
  Grey = 1,
  Lock = 2,
  /** As always; a touch says why it does not work. */
  TipOnly = 3,
}

/** A button that belongs to a feature: the screen's prefab and the node below its root. */
interface FeatureBinding {
  readonly bundle: string;
  readonly view_path: string;
  readonly btn_path: string;
}

/** A row of base_func_open; when a feature opens is the server's business. */
export interface FeatureRow {
  readonly id: number;
  readonly status: ClosedFeatureStyle;
  readonly tip: string;
  readonly ui_bindings: readonly FeatureBinding[];
}

/** Which features the server has opened, and what to say about the others. */
export class FeatureState {
  /** Counts up with every change. */
  readonly changed = new Observable(0);
  private readonly open = new Set<number>();
  private readonly definitions = new Map<number, FeatureRow>();
  private ready = false;

  get rows(): FeatureRow[] {
    return [...this.definitions.values()];
  }

  /** Rows with an impossible id or status, and bindings with a missing part, are left out. */
  configure(rows: readonly object[]): void {
    this.definitions.clear();
    for (const row of rows as readonly Partial<FeatureRow>[]) {
      if (!isPositiveInteger(row.id)) continue;
      if (typeof row.status !== 'number' || !(row.status in ClosedFeatureStyle)) continue;
      const bindings = Array.isArray(row.ui_bindings) ? row.ui_bindings.filter(isBinding) : [];
      this.definitions.set(row.id, { ...(row as FeatureRow), ui_bindings: bindings });
    }
    this.announce();
  }

  replace(openIds: readonly number[]): void {
    this.open.clear();
    for (const id of openIds) this.open.add(id);
    this.ready = true;
    this.announce();
  }

  /** An id in both lists ends closed. */
  update(openIds: readonly number[], closeIds: readonly number[]): void {
    for (const id of openIds) this.open.add(id);
    for (const id of closeIds) this.open.delete(id);
    this.announce();
  }

  isOpen(id: number): boolean {
    return this.ready && this.open.has(id);
  }

  /** Why the feature cannot be used, "" when it can. */
  reason(id: number): string {
    if (!this.ready) return text('feature_syncing');
    if (this.open.has(id)) return '';
    return this.definitions.get(id)?.tip || text('feature_closed');
  }

  reset(): void {
    this.ready = false;
    this.open.clear();
    this.announce();
  }

  private announce(): void {
    this.changed.value += 1;
  }
}

function isBinding(entry: unknown): entry is FeatureBinding {
  const binding = entry as Partial<FeatureBinding> | null;
  return [binding?.bundle, binding?.view_path, binding?.btn_path].every((part) => typeof part === 'string');
}
