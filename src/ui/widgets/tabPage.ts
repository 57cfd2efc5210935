import { Generation } from '../../base/generation';
import { game, isValid, type Node } from '../../engine';
import { PageFade } from './pageFade';

/** What a tab shows. Hosts open it hidden; it first appears through `setPageVisible`. */
export interface TabPageContent {
  readonly node: Node;
  setPageVisible(visible: boolean): void;
  /** What fades in when the page appears: the page's node unless defined, nothing when null. */
  readonly pageTransitionTarget?: Node | null;
  readonly viewModel?: unknown;
}

/** What every page is opened with. */
export interface PageParams {
  /** Hidden pages are shown by `setPageVisible`. */
  readonly initiallyVisible?: boolean;
}

/** One tab of a tabbed screen: opens its page when it is first selected, closes it when it is left. */
export class TabPage<Page extends TabPageContent = TabPageContent> {
  private value: Page | null = null;
  private selected = false;
  private visible = false;
  private pending = false;
  private disposed = false;
  private shown = false;
  /** An `open` of an older one is ignored when it arrives. */
  private readonly generation = new Generation();
  private fade: PageFade | null = null;

  constructor(
    private readonly owner: Node,
    private readonly open: () => Promise<Page | null | undefined>,
    /** Undoes `open`, also one that is still under way. */
    private readonly close: () => Promise<unknown>,
    private readonly failed: (error: unknown) => void,
    private readonly ready?: (page: Page) => void,
  ) {}

  get page(): Page | null {
    return this.value && isValid(this.value.node) ? this.value : null;
  }

  setSelected(selected: boolean, visible = selected): void {
    if (this.disposed || !isValid(this.owner)) return;
    this.selected = selected;
    this.visible = selected && visible;
    if (!selected) this.release(true);
    else if (this.page) this.show(this.page);
    else if (!this.pending) void this.load();
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.selected = false;
    this.visible = false;
    this.release(false);
  }

  private async load(): Promise<void> {
    this.forget();
    this.pending = true;
    const isNewest = this.generation.next();
    const current = () => !this.disposed && isNewest() && isValid(this.owner);
    try {
      const page = await this.open();
      await game.timeForWork();
      if (page && current() && isValid(page.node)) {
        this.value = page;
        this.ready?.(page);
        if (current() && isValid(page.node)) this.show(page);
      }
    } catch (error) {
      if (current() && this.selected) this.failed(error);
    } finally {
      if (isNewest()) this.pending = false;
    }
  }

  private show(page: Page): void {
    const appears = this.visible && !this.shown;
    this.shown = this.visible;
    page.setPageVisible(this.visible);
    if (!isValid(page.node)) return;
    const target = page.pageTransitionTarget === undefined ? page.node : page.pageTransitionTarget;
    if (appears && target) {
      this.fade ??= new PageFade(target);
      this.fade.show();
    } else if (!this.visible) {
      this.fade?.stop();
    }
  }

  private release(hide: boolean): void {
    const page = this.page;
    if (!this.pending && !this.value) return;
    this.generation.next();
    this.pending = false;
    this.forget();
    if (hide) page?.setPageVisible(false);
    this.close().catch((error) => console.error('[TabPage] close', error));
  }

  private forget(): void {
    this.fade?.stop();
    this.fade = null;
    this.shown = false;
    this.value = null;
  }
}
