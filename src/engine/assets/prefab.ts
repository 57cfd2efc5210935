import type { Node } from '../core/node';
import { Asset } from './asset';

let kept = 0;

function count(node: Node): number {
  return node.children.reduce((sum, child) => sum + count(child), 1);
}

/** Nodes that prefabs keep for reading or for the next instance. Tests leave them out when they look for leaks. */
export function templateNodes(): number {
  return kept;
}

/** A node tree that can be made any number of times. */
export class Prefab extends Asset {
  static readonly kind = 'prefab';

  readonly #build: () => Node;
  #template: Node | null = null;
  #size = 0;
  /** Someone reads the template, so it can no longer become an instance. */
  #pinned = false;

  constructor(build: () => Node, name = '', template: Node | null = null) {
    super(name);
    this.#build = build;
    this.#keep(template);
  }

  /** The tree as it will be made, for reading: it never enters a scene. */
  get root(): Node {
    if (!this.#template) this.#keep(this.#build());
    this.#pinned = true;
    return this.#template!;
  }

  instantiate(): Node {
    const spare = this.#pinned ? null : this.#template;
    if (spare) this.#keep(null);
    return spare ?? this.#build();
  }

  protected override release(): void {
    this.#template?.destroy();
    this.#keep(null);
  }

  #keep(template: Node | null): void {
    kept -= this.#size;
    this.#template = template;
    this.#size = template ? count(template) : 0;
    kept += this.#size;
  }
}

export function instantiate(prefab: Prefab): Node {
  return prefab.instantiate();
}
