import type { Component } from './component';
import { guard } from './guard';
import type { Node } from './node';

/**
 * Components in the order in which they became active. Removal leaves a hole that the next pass closes, so
 * the list may change while it is walked.
 */
class RunningList {
  #items: (Component | undefined)[] = [];
  #places = new Map<Component, number>();

  add(component: Component): void {
    this.#places.set(component, this.#items.length);
    this.#items.push(component);
  }

  remove(component: Component): void {
    const place = this.#places.get(component);
    if (place === undefined) return;
    this.#items[place] = undefined;
    this.#places.delete(component);
  }

  /** Visits those that were there at the beginning and still are when their turn comes. */
  each(visit: (component: Component) => void): void {
    const count = this.#items.length;
    for (let i = 0; i < count; i++) {
      const component = this.#items[i];
      if (component) visit(component);
    }
    if (this.#places.size < this.#items.length) this.#close();
  }

  get size(): number {
    return this.#places.size;
  }

  #close(): void {
    this.#items = this.#items.filter((item) => item !== undefined);
    this.#items.forEach((item, place) => {
      this.#places.set(item!, place);
    });
  }
}

/** Which components run, and which nodes go at the end of the frame. */
class Lifecycle {
  #starting: Component[] = [];
  #updating = new RunningList();
  #lateUpdating = new RunningList();
  #dying: Node[] = [];

  add(component: Component, starts: boolean): void {
    if (starts && component.start) this.#starting.push(component);
    if (component.update) this.#updating.add(component);
    if (component.lateUpdate) this.#lateUpdating.add(component);
  }

  remove(component: Component): void {
    if (component.update) this.#updating.remove(component);
    if (component.lateUpdate) this.#lateUpdating.remove(component);
  }

  runStarts(): void {
    while (this.#starting.length > 0) {
      const starting = this.#starting;
      this.#starting = [];
      for (const component of starting) component.engineBegin();
    }
  }

  runUpdates(dt: number): void {
    this.#updating.each((component) => guard(() => component.update!(dt)));
  }

  runLateUpdates(dt: number): void {
    this.#lateUpdating.each((component) => guard(() => component.lateUpdate!(dt)));
  }

  bury(node: Node): void {
    this.#dying.push(node);
  }

  /** Ends the queued nodes; what their notifications destroy goes in the same sweep. */
  sweep(): void {
    for (let i = 0; i < this.#dying.length; i++) this.#dying[i]!.finish();
    this.#dying.length = 0;
  }

  get runningCount(): number {
    return this.#updating.size + this.#lateUpdating.size;
  }
}

export const lifecycle = new Lifecycle();
