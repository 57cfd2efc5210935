import type { ComponentClass } from './componentClass';
import { Entity } from './entity';

interface Query {
  readonly mask: number;
  /** Null when an entity has come, gone or changed since it was last asked. */
  found: readonly Entity[] | null;
}

const INDEX_RANGE = 0x10000;

/**
 * Entities by id. An id is generation × 65536 + index; a freed index comes back with the next
 * generation, so an id that somebody kept never comes to mean a newcomer, and none is 0.
 */
export class EntityScene {
  private readonly generations: number[] = [];
  private readonly freeIndexes: number[] = [];
  private readonly byId = new Map<number, Entity>();
  /** Living entities in ascending id. */
  private readonly living: Entity[] = [];
  private readonly queries = new Map<number, Query>();
  private readonly onStructure = (changed: number) => {
    for (const query of this.queries.values()) if (query.mask & changed) query.found = null;
  };

  constructor(readonly name: string) {}

  createEntity(name: string): Entity {
    const index = this.freeIndexes.pop() ?? this.generations.push(0) - 1;
    if (index >= INDEX_RANGE) throw new Error(`Scene "${this.name}" is full`);
    const generation = ++this.generations[index]!;
    const entity = new Entity(generation * INDEX_RANGE + index, name, this.onStructure);
    this.byId.set(entity.id, entity);
    let place = this.living.length;
    while (place > 0 && this.living[place - 1]!.id > entity.id) place--;
    this.living.splice(place, 0, entity);
    return entity;
  }

  findEntityById(id: number | null | undefined): Entity | undefined {
    return id == null ? undefined : this.byId.get(id);
  }

  /** Its index is free again at once. */
  destroyEntity(entity: Entity): void {
    if (!this.byId.delete(entity.id)) return;
    this.living.splice(this.living.indexOf(entity), 1);
    this.freeIndexes.push(entity.id % INDEX_RANGE);
    this.onStructure(entity.mask);
  }

  /**
   * The entities that carry all these components, in ascending id. A list once handed out stays as it
   * is while entities come and go.
   */
  queryAll(...types: ComponentClass[]): readonly Entity[] {
    let mask = 0;
    for (const type of types) mask |= 1 << type.slot;
    let query = this.queries.get(mask);
    if (!query) {
      query = { mask, found: null };
      this.queries.set(mask, query);
    }
    query.found ??= this.living.filter((entity) => (entity.mask & mask) === mask);
    return query.found;
  }

  /** Destroys everything; the scene may be filled anew. */
  end(): void {
    for (const entity of [...this.living]) this.destroyEntity(entity);
  }
}
