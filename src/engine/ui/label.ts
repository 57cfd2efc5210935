import { layoutText, type TextLayout } from '../text/textLayout';
import { TextDrawing } from './textDrawing';

/**
 * - `text`: the node takes the text's size,
 * - `height`: the node keeps its width, lines wrap, its height follows,
 * - `shrink`: the node keeps its size and letters become smaller until all of it fits,
 * - `none`: the node keeps its size whatever the text does.
 */
export type LabelFit = 'text' | 'height' | 'shrink' | 'none';

const SMALLEST = 8;

/** Text of one style. */
export class Label extends TextDrawing {
  #fit: LabelFit = 'text';
  #wrap = false;
  /** The width for which the present layout was made. */
  #wrappedAt = -1;

  get fit(): LabelFit {
    return this.#fit;
  }
  set fit(value: LabelFit) {
    if (this.#fit === value) return;
    this.#fit = value;
    this.relayout();
  }

  /** Lines end at the node's width; always so with the fit `height`, never with `text`. */
  get wrap(): boolean {
    return this.#wrap;
  }
  set wrap(value: boolean) {
    if (this.#wrap === value) return;
    this.#wrap = value;
    this.relayout();
  }

  /** The font size in use, smaller than `fontSize` where the text was shrunk. */
  get shownSize(): number {
    return this.layout.lines[0]?.glyphs[0]?.style.size ?? this.fontSize;
  }

  override onResize(): void {
    // With the fit `text` the size comes from the layout itself, and with `height` one half of it.
    const settled = this.#fit === 'text' || (this.#fit === 'height' && this.#wrappedAt === this.node.width);
    if (settled) this.view.redraw();
    else this.relayout();
  }

  protected override fitNode(): void {
    if (this.#fit === 'text') this.node.setSize(this.layout.width, this.layout.height);
    else if (this.#fit === 'height') this.node.setSize(this.node.width, this.layout.height);
  }

  protected override makeLayout(): TextLayout {
    const { width, height } = this.node;
    this.#wrappedAt = width;
    const wraps = this.#fit === 'height' || (this.#wrap && this.#fit !== 'text');
    const full = this.#at(this.fontSize, wraps ? width : undefined);
    if (this.#fit !== 'shrink' || (full.width <= width && full.height <= height)) return full;
    if (!wraps) {
      const share = Math.min(width / full.width, height / full.height);
      return this.#at(Math.max(SMALLEST, Math.floor(this.fontSize * share * 4) / 4));
    }
    let size = this.fontSize;
    let layout = full;
    while (size > SMALLEST && (layout.height > height || layout.width > width)) {
      size = Math.max(SMALLEST, size - 1);
      layout = this.#at(size, width);
    }
    return layout;
  }

  #at(size: number, maxWidth?: number): TextLayout {
    const run = { text: this.text, style: this.styleWith({}, size) };
    return layoutText([run], size, this.lineHeightAt(size), maxWidth);
  }
}
