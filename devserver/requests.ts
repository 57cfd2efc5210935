import type { ProtocolName, ReplyBody, RequestBody, RequestName } from '../src/net/protocolTable';
import type { Role } from './role';

/** A request that the rules do not allow; the player reads its message. */
export class Refusal extends Error {}

export function refuseIf(condition: unknown, message: string): void {
  if (condition) throw new Refusal(message);
}

/** What may not be missing: a row, a piece, a battle. */
export function required<T>(value: T | null | undefined, message = '请求的内容不存在'): T {
  if (value === null || value === undefined) throw new Refusal(message);
  return value;
}

/** Answers by the name of the request. They change the role; what the client must hear of that, mirrors tell. */
export type Handlers = { [N in RequestName]?: (role: Role, body: RequestBody<N>) => ReplyBody<N> };

export type Push = <N extends ProtocolName>(name: N, body: ReplyBody<N>) => void;
export type Key = number | string;

interface Differences<R> {
  readonly added: R[];
  readonly updated: R[];
  readonly removed: Key[];
}

/** Something of the role that the client keeps a copy of. */
export interface Mirror<R = unknown> {
  /** What the client should hold. */
  rows(role: Role): ReadonlyMap<Key, R>;
  tell(differences: Differences<R>, push: Push, role: Role): void;
}

export const mirror = <R>(rows: Mirror<R>['rows'], tell: Mirror<R>['tell']): Mirror =>
  ({ rows, tell }) as Mirror;

/** Rows that the client knows by one of their members. */
export const mirroredRows = <R extends object>(
  key: keyof R,
  rows: (role: Role) => readonly R[],
  tell: Mirror<R>['tell'],
): Mirror => mirror((role) => new Map(rows(role).map((row) => [row[key] as Key, row])), tell);

/** A message that is sent whole whenever its content has changed. */
export const mirroredMessage = <N extends ProtocolName>(
  name: N,
  body: (role: Role) => ReplyBody<N>,
): Mirror =>
  mirror(
    (role) => new Map([[name, body(role)]]),
    ({ updated }, push) => push(name, updated[0]!),
  );

/** Tells the client of changes since the last time. */
export class ClientCopy {
  private readonly told = new Map<Mirror, Map<Key, string>>();

  constructor(
    private readonly role: Role,
    private readonly mirrors: readonly Mirror[],
  ) {
    this.update(() => {});
  }

  update(push: Push): void {
    for (const [mirror, key] of this.role.repeats.splice(0)) this.told.get(mirror)?.set(key, '');
    for (const mirror of this.mirrors) {
      const before = this.told.get(mirror);
      const after = new Map<Key, string>();
      const differences: Differences<unknown> = { added: [], updated: [], removed: [] };
      for (const [key, row] of mirror.rows(this.role)) {
        const text = JSON.stringify(row);
        after.set(key, text);
        if (!before?.has(key)) differences.added.push(row);
        else if (before.get(key) !== text) differences.updated.push(row);
      }
      for (const key of before?.keys() ?? []) if (!after.has(key)) differences.removed.push(key);
      this.told.set(mirror, after);
      const { added, updated, removed } = differences;
      if (before && added.length + updated.length + removed.length > 0)
        mirror.tell(differences, push, this.role);
    }
  }
}
