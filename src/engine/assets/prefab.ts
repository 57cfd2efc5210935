import { game } from '../core/game';
import { workAside } from '../core/idle';
import type { Node } from '../core/node';
import { glyphAtlas } from '../text/glyphAtlas';
import { Asset } from './asset';

interface Holding {
  nodes: number;
  subscriptions: number;
}

const kept: Holding = { nodes: 0, subscriptions: 0 };

function measure(node: Node, sum: Holding = { nodes: 0, subscriptions: 0 }): Holding {
  sum.nodes++;
  sum.subscriptions += node.listenerCount;
  for (const child of node.children) measure(child, sum);
  return sum;
}

/** What prefabs keep for reading or for the next instance. Tests leave it out when they look for leaks. */
export function keptByTemplates(): Readonly<Holding> {
  return kept;
}

/** Does step by step what its first frame would have to do: makes cells, sets texts, cuts pictures. */
function* complete(node: Node): Generator<void> {
  for (const component of node.components) yield* component.onAhead?.() ?? [];
  for (const picture of node.view.pictures) {
    picture.settle();
    yield;
  }
  for (const child of node.children) yield* complete(child);
}

/** A node tree that can be made any number of times. */
export class Prefab extends Asset {
  static readonly kind = 'prefab';

  readonly #build: () => Node;
  #template: Node | null = null;
  #holding: Holding = { nodes: 0, subscriptions: 0 };
  /** Someone reads the template, so it can no longer become an instance. */
  #pinned = false;
  #complete = false;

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

  /** Whether there is nothing left to make ahead. */
  get ready(): boolean {
    return this.#pinned || this.#complete;
  }

  /** Makes the next instance ahead, and in idle moments all that it is going to show. */
  makeReady(): Promise<void> {
    if (this.ready) return Promise.resolve();
    const instance = this.#template ?? this.#build();
    this.#keep(instance);
    return new Promise((resolve) => {
      workAside(this.#completing(instance), (done) => {
        // The game may have ended meanwhile.
        if (game.holder) glyphAtlas.send(game.renderer);
        if (this.#template === instance) {
          this.#keep(instance);
          this.#complete = done;
        }
        if (done) resolve();
      });
    });
  }

  /** Ends early when the instance is wanted. */
  *#completing(instance: Node): Generator<void> {
    for (const _ of complete(instance)) {
      yield;
      if (this.#template !== instance || this.#pinned) return;
    }
  }

  instantiate(): Node {
    const spare = this.#pinned ? null : this.#template;
    if (spare) this.#keep(null);
    return spare ?? this.#build();
  }

  /** Also for one whose pictures do not come. */
  override release(): void {
    this.#template?.destroy();
    this.#keep(null);
  }

  #keep(template: Node | null): void {
    const before = this.#holding;
    const now = template ? measure(template) : { nodes: 0, subscriptions: 0 };
    this.#template = template;
    this.#holding = now;
    this.#complete = false;
    kept.nodes += now.nodes - before.nodes;
    kept.subscriptions += now.subscriptions - before.subscriptions;
  }
}
