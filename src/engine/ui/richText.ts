import { parseMarkup } from '../text/markup';
import { layoutText, type TextLayout } from '../text/textLayout';
import { TextDrawing } from './textDrawing';

/**
 * Text with style tags: `<color=#rrggbb>`, `<b>`, `<i>`, `<size=n>`, `<outline color=#rrggbb width=n>`, `<br/>`, and
 * the entities `&amp;`, `&lt;`, `&gt;`. Anything else shows as it stands. The node takes the text's height, and its
 * width or, where there is one, `maxWidth`.
 */
export class RichText extends TextDrawing {
  #maxWidth = 0;

  /** Lines end here; 0 for no end. */
  get maxWidth(): number {
    return this.#maxWidth;
  }
  set maxWidth(value: number) {
    if (this.#maxWidth === value) return;
    this.#maxWidth = value;
    this.relayout();
  }

  override onResize(): void {
    this.view.redraw();
  }

  protected override fitNode(): void {
    this.node.setSize(this.#maxWidth || this.layout.width, this.layout.height);
  }

  protected override makeLayout(): TextLayout {
    const runs = parseMarkup(this.text).map(({ text, style }) => ({
      text,
      style: this.styleWith(style, this.fontSize),
    }));
    const { fontSize } = this;
    return layoutText(runs, fontSize, this.lineHeightAt(fontSize), this.#maxWidth || undefined);
  }
}
