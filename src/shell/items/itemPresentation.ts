import type { ItemKind, ItemPresentation } from '../../core/items';
import { Context } from '../../core/serviceContainer';
import { TableReaderService } from '../../core/tableReader';

export interface ItemTable {
  readonly table: string;
  readonly kind: ItemKind;
  /** Folder of its icons. */
  readonly directory: string;
}

interface ItemRow {
  readonly id: number;
  readonly name?: string;
  readonly quality?: number;
  readonly lv?: number;
  readonly desc?: string;
  readonly icon?: string;
  readonly args?: unknown;
}

/** Where an id is looked up, front to back. */
const tables: ItemTable[] = [
  { table: 'base_resource', kind: 'resource', directory: 'res' },
  { table: 'base_item', kind: 'item', directory: 'item' },
  ...[1, 2, 3, 4, 5, 6, 7].map((slot): ItemTable => {
    return { table: `base_equip_${slot}`, kind: 'equipment', directory: 'item' };
  }),
];

/** Replaces the entry of the same table, or adds one at the end. */
export function registerItemTable(entry: ItemTable): void {
  const index = tables.findIndex(({ table }) => table === entry.table);
  if (index < 0) tables.push(entry);
  else tables[index] = entry;
}

/** A row names its icon, or gives its path; both with or without what the asset tools append. */
export function itemIconPath(icon: string | undefined, directory: string): string {
  if (!icon) return '';
  const path = icon
    .replaceAll('\\', '/')
    .replace(/\/spriteFrame$/, '')
    .replace(/\.png$/, '');
  return path.startsWith('icon/') ? path : `icon/${directory}/${path}`;
}

/** From the first table that has the id; nothing when none has it. */
export async function readItemPresentation(baseId: number): Promise<ItemPresentation | null> {
  const reader = Context.getService(TableReaderService);
  if (!reader) return null;
  for (const entry of tables) {
    const row = await reader.readOne<ItemRow>(entry.table, 'id', baseId);
    if (row) return present(row, entry);
  }
  return null;
}

/** Every item of every table by its id. */
export async function readItemCatalog(): Promise<Map<number, ItemPresentation>> {
  const reader = Context.getService(TableReaderService);
  const catalog = new Map<number, ItemPresentation>();
  if (!reader) return catalog;
  const entries = [...tables];
  const rows = await Promise.all(entries.map(({ table }) => reader.read<ItemRow>(table)));
  for (const [index, entry] of entries.entries()) {
    for (const row of rows[index]!) catalog.set(row.id, present(row, entry));
  }
  return catalog;
}

function present(row: ItemRow, { kind, directory }: ItemTable): ItemPresentation {
  return {
    baseId: row.id,
    name: row.name ?? String(row.id),
    quality: row.quality ?? 1,
    level: row.lv,
    kind,
    desc: row.desc,
    icon: itemIconPath(row.icon, directory),
    args: row.args,
  };
}
