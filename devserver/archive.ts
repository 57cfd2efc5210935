const pack = (_: string, value: unknown): unknown => {
  if (value instanceof Map) return { $map: [...value] };
  return value instanceof Set ? { $set: [...value] } : value;
};

const unpack = (_: string, value: unknown): unknown => {
  const { $map, $set } = (value ?? {}) as { $map?: [unknown, unknown][]; $set?: unknown[] };
  if ($map) return new Map($map);
  return $set ? new Set($set) : value;
};

/** Remembers values by name, as they are when they are kept. This one forgets them with its process. */
export class Archive {
  /** A line each: name and value. */
  protected readonly lines = new Map<string, string>();

  read<T>(name: string): T | undefined {
    const line = this.lines.get(name);
    return line === undefined ? undefined : (JSON.parse(line, unpack) as [string, T])[1];
  }

  keep(name: string, value: unknown): void {
    const line = JSON.stringify([name, value], pack);
    if (this.lines.get(name) === line) return;
    this.lines.set(name, line);
    this.store();
  }

  protected store(): void {}
}

const IDS_AT_ONCE = 10000;

/** Numbers that were never given before, whenever that was. Few of them are written down. */
export function idsFrom(archive: Archive, first: number): () => number {
  let last = archive.read<number>('ids') ?? first;
  let reserved = last;
  return () => {
    if (last === reserved) {
      reserved += IDS_AT_ONCE;
      archive.keep('ids', reserved);
    }
    return ++last;
  };
}
