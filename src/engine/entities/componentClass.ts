/** A class whose instances can be attached to entities, at most one of a class to each. */
export interface ComponentClass<T extends object = object> {
  // biome-ignore lint/suspicious/noExplicitAny: constructors differ in their arguments
  new (...args: any[]): T;
  /** `static readonly slot = componentSlot('my.type.id')` */
  readonly slot: number;
}

/** Queries describe a set of classes by the bits of one number. */
const MAX_SLOTS = 31;

const typeIds: string[] = [];

/** Registers a component class under its type id. */
export function componentSlot(typeId: string): number {
  if (typeIds.includes(typeId)) throw new Error(`Component type "${typeId}" is registered twice`);
  if (typeIds.length === MAX_SLOTS) throw new Error(`More than ${MAX_SLOTS} component types`);
  return typeIds.push(typeId) - 1;
}

export const componentTypeId = (type: ComponentClass): string => typeIds[type.slot]!;
