import { type ComponentClass, componentTypeId } from './componentClass';

/** Tells the scene that an entity's set of components changed. */
export type StructureListener = (changed: number) => void;

/** A bag of components. Whoever still holds a destroyed entity may go on reading them. */
export class Entity {
  /** One bit for each component class present. */
  mask = 0;
  private readonly components: (object | undefined)[] = [];

  constructor(
    readonly id: number,
    readonly name: string,
    private readonly onStructure: StructureListener,
  ) {}

  get<T extends object>(type: ComponentClass<T>): T | undefined {
    return this.components[type.slot] as T | undefined;
  }

  /** For a component that this entity must have. */
  need<T extends object>(type: ComponentClass<T>): T {
    const component = this.components[type.slot];
    if (!component) throw new Error(`Entity "${this.name}" has no ${componentTypeId(type)}`);
    return component as T;
  }

  has(type: ComponentClass): boolean {
    return (this.mask & (1 << type.slot)) !== 0;
  }

  /** Adding a second component of a class replaces the first. */
  add<T extends object>(component: T): T {
    const { slot } = component.constructor as ComponentClass<T>;
    while (this.components.length <= slot) this.components.push(undefined);
    this.components[slot] = component;
    const bit = 1 << slot;
    if (!(this.mask & bit)) {
      this.mask |= bit;
      this.onStructure(bit);
    }
    return component;
  }

  remove(type: ComponentClass): void {
    const bit = 1 << type.slot;
    if (!(this.mask & bit)) return;
    this.components[type.slot] = undefined;
    this.mask &= ~bit;
    this.onStructure(bit);
  }
}
