/*
 * Turns the red dot service's answer into a dot on the component's node. Types or bound queries go
 * through refresh, which asks the service; the answer goes through the show setter to render,
 * which toggles the dot node or starts loading the shared prefab. The service is held only from
 * enabling to disabling, so a refresh outside that span hides the dot.
 */
import { Generation } from '../../base/generation';
import { type RedDotQuery, RedDotService, type RedDotType } from '../../core/redDots';
import { Context } from '../../core/serviceContainer';
import { Component, isValid, type Node } from '../../engine';
import { Prefab } from '../../engine/assets';
import { loadBundleRes } from './resUtil';

/** Shows a dot on its node while the server wants a badge of one of its kinds shown. */
export class RedDot extends Component {
  _types: RedDotType[] = [];
  /** Load the shared dot when no `redDotNode` is set. */
  _autoLoad = true;
  redDotNode: Node | null = null;

  private queries: readonly RedDotQuery[] | null = null;
  private service: RedDotService | null = null;
  #prefab: Prefab | null = null;
  #loading = false;
  /** A dot of an older one is dropped when it arrives. */
  readonly #generation = new Generation();
  private _show = false;

  get types(): readonly RedDotType[] {
    return this._types;
  }
  set types(types: readonly RedDotType[]) {
    this._types = [...types];
    // Drops bound queries, so the types decide again; addEvent and removeEvent come through here
    // too and have the same effect.
    this.queries = null;
    this.refresh();
  }

  get autoLoad(): boolean {
    return this._autoLoad;
  }
  set autoLoad(value: boolean) {
    this._autoLoad = value;
  }

  get show(): boolean {
    return this._show;
  }
  set show(value: boolean) {
    this._show = value;
    this.render();
  }

  /** From now on these decide instead of `types`; an empty list never shows. */
  bindQueries(queries: readonly RedDotQuery[]): void {
    // Copied with their args, so a caller that later changes its arrays doesn't alter what is
    // asked here.
    this.queries = queries.map(({ type, args }) => ({ type, args: args && [...args] }));
    this.refresh();
  }

  addEvent(types: readonly RedDotType[]): void {
    this.types = [...new Set([...this._types, ...types])];
  }

  removeEvent(types: readonly RedDotType[]): void {
    this.types = this._types.filter((type) => !types.includes(type));
  }

  refresh(): void {
    if (!isValid(this.node)) return;
    const queries = this.queries ?? this._types.map((type) => ({ type }));
    this.show = this.service?.matches(queries) ?? false;
  }

  override onLoad(): void {
    this.hideDot();
  }

  override onEnable(): void {
    this.service = Context.getService(RedDotService);
    this.service?.on(this);
  }

  override onDisable(): void {
    this.unbind();
    this._show = false;
    this.hideDot();
  }

  override onDestroy(): void {
    this.unbind();
    this.#prefab?.decRef();
    this.#prefab = null;
    this.redDotNode = null;
    this.queries = null;
  }

  private unbind(): void {
    this.service?.off(this);
    this.service = null;
    // A load under way is now stale and returns without touching #loading, so the flag has to be
    // cleared here; otherwise re-enabling could never start another load.
    this.#generation.next();
    this.#loading = false;
  }

  private hideDot(): void {
    if (isValid(this.redDotNode)) this.redDotNode.active = false;
  }

  private render(): void {
    if (!isValid(this.node)) return;
    const visible = this._show && this.enabledInHierarchy;
    if (isValid(this.redDotNode)) this.redDotNode.active = visible;
    else if (visible && this._autoLoad && !this.#loading) void this.loadDot();
  }

  private async loadDot(): Promise<void> {
    this.#loading = true;
    const isNewest = this.#generation.next();
    const current = () => isValid(this.node) && isNewest();
    try {
      const prefab = await loadBundleRes('common', 'prefab/redDot', Prefab);
      if (!current()) return;
      this.#loading = false;
      // The badge may have been withdrawn while the prefab loaded; no dot is made then, and the
      // next render that wants one loads again.
      if (!this._show || !this.enabledInHierarchy) return;
      // One reference per component, given back in onDestroy, even if the dot node is lost and
      // made anew.
      if (!this.#prefab) this.#prefab = prefab.addRef();
      this.redDotNode = prefab.instantiate();
      this.node.addChild(this.redDotNode);
      this.redDotNode.set({ x: 0, y: 0, angle: 0, scale: 1, active: this._show });
    } catch (error) {
      if (!current()) return;
      this.#loading = false;
      console.warn('[RedDot] Prefab load failed', error);
    }
  }
}
