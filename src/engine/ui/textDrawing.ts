import type { FontAsset } from '../assets/plainAssets';
import type { ComponentProps } from '../core/component';
import { game } from '../core/game';
import type { Node } from '../core/node';
import type { Color } from '../draw/color';
import { Drawing } from '../draw/drawing';
import { faceOf, fontChanges, textDefaults } from '../text/face';
import { glyphAtlas } from '../text/glyphAtlas';
import type { MarkupStyle } from '../text/markup';
import type { TextLayout, TextStyle } from '../text/textLayout';
import { type PlacedText, TextView } from '../text/textView';

const SHARES = { left: 0, top: 0, center: 0.5, middle: 0.5, right: 1, bottom: 1 } as const;

/** What labels and rich texts have in common. Sizes of the text are known right after each change. */
export abstract class TextDrawing extends Drawing<TextView> {
  #text = '';
  #font: string | FontAsset | null = null;
  #fontSize = 24;
  #lineHeight = 0;
  #weight = 500;
  #bold = false;
  #italic = false;
  #color: Color = '#ffffff';
  #outlineColor: Color = '#000000';
  #outlineWidth = 0;
  #drop = 0;
  #alignX: 'left' | 'center' | 'right' = 'center';
  #alignY: 'top' | 'middle' | 'bottom' = 'middle';
  #layout: TextLayout | null = null;
  #epoch = glyphAtlas.epoch;
  #holding = false;

  constructor(node: Node) {
    super(node, new TextView(() => this.#place()));
  }

  get text(): string {
    return this.#text;
  }
  set text(value: string) {
    if (this.#text === value) return;
    this.#text = value;
    this.relayout();
  }

  /** A family that the page has loaded, or the asset of one; the default font when none. */
  get font(): string | FontAsset | null {
    return this.#font;
  }
  set font(value: string | FontAsset | null) {
    if (this.#font === value) return;
    this.#font = value;
    this.relayout();
  }

  get fontSize(): number {
    return this.#fontSize;
  }
  set fontSize(value: number) {
    if (this.#fontSize === value) return;
    this.#fontSize = value;
    this.relayout();
  }

  /** 0 takes 1.3 times the font size. */
  get lineHeight(): number {
    return this.#lineHeight;
  }
  set lineHeight(value: number) {
    if (this.#lineHeight === value) return;
    this.#lineHeight = value;
    this.relayout();
  }

  /** Thickness of the letters: 500, 700 or 900. */
  get weight(): number {
    return this.#weight;
  }
  set weight(value: number) {
    if (this.#weight === value) return;
    this.#weight = value;
    this.relayout();
  }

  /** The next thicker weight. */
  get bold(): boolean {
    return this.#bold;
  }
  set bold(value: boolean) {
    if (this.#bold === value) return;
    this.#bold = value;
    this.relayout();
  }

  get italic(): boolean {
    return this.#italic;
  }
  set italic(value: boolean) {
    if (this.#italic === value) return;
    this.#italic = value;
    this.relayout();
  }

  get color(): Color {
    return this.#color;
  }
  set color(value: Color) {
    if (this.#color === value) return;
    this.#color = value;
    this.relayout();
  }

  get outlineColor(): Color {
    return this.#outlineColor;
  }
  set outlineColor(value: Color) {
    if (this.#outlineColor === value) return;
    this.#outlineColor = value;
    this.relayout();
  }

  /** How far the outline reaches beyond the letters: half the width of a line drawn around them. */
  get outlineWidth(): number {
    return this.#outlineWidth;
  }
  set outlineWidth(value: number) {
    if (this.#outlineWidth === value) return;
    this.#outlineWidth = value;
    this.relayout();
  }

  /** Length of a shadow straight below the outline, in its colour. */
  get drop(): number {
    return this.#drop;
  }
  set drop(value: number) {
    this.#drop = value;
    this.view.redraw();
  }

  get alignX(): 'left' | 'center' | 'right' {
    return this.#alignX;
  }
  set alignX(value: 'left' | 'center' | 'right') {
    this.#alignX = value;
    this.view.redraw();
  }

  get alignY(): 'top' | 'middle' | 'bottom' {
    return this.#alignY;
  }
  set alignY(value: 'top' | 'middle' | 'bottom') {
    this.#alignY = value;
    this.view.redraw();
  }

  /** Drawn without colours. */
  get grey(): boolean {
    return this.view.grey;
  }
  set grey(value: boolean) {
    if (this.view.grey === value) return;
    this.view.grey = value;
    this.view.redraw();
  }

  /** Width of the widest line. */
  get textWidth(): number {
    return this.layout.width;
  }

  /** Height of all lines. */
  get textHeight(): number {
    return this.layout.height;
  }

  get lineCount(): number {
    return this.layout.lines.length;
  }

  /** Sets several members and lays the text out once. */
  override assign(props: ComponentProps<this>): this {
    this.#holding = true;
    super.assign(props);
    this.#holding = false;
    this.relayout();
    return this;
  }

  override onEnable(): void {
    // Fonts came or letters went while the node was outside the scene.
    if (this.#epoch !== glyphAtlas.epoch) this.relayout();
  }

  /** Lays the text out anew and fits the node to it where the component says so. */
  relayout(): void {
    this.#layout = null;
    if (this.#holding) return;
    this.#epoch = glyphAtlas.epoch;
    this.fitNode();
    this.view.redraw();
  }

  protected abstract fitNode(): void;
  protected abstract makeLayout(): TextLayout;

  protected get layout(): TextLayout {
    this.#layout ??= this.makeLayout();
    return this.#layout;
  }

  protected lineHeightAt(fontSize: number): number {
    if (!this.#lineHeight) return Math.round(fontSize * 1.3);
    return (this.#lineHeight * fontSize) / this.#fontSize;
  }

  protected styleWith(changes: MarkupStyle, fontSize: number): TextStyle {
    const font = this.#font ?? textDefaults.font;
    const bold = changes.bold || this.#bold;
    const weight = bold ? (this.#weight < 700 ? 700 : 900) : this.#weight;
    return {
      face: faceOf(typeof font === 'string' ? font : font.family, weight, changes.italic ?? this.#italic),
      size: changes.size ?? fontSize,
      color: changes.color ?? this.#color,
      outlineColor: changes.outlineColor ?? this.#outlineColor,
      outlineWidth: changes.outlineWidth ?? this.#outlineWidth,
    };
  }

  /** Whether there is anything to draw. */
  protected get shown(): boolean {
    return this.#text !== '';
  }

  #place(): PlacedText | null {
    if (!this.shown) return null;
    const { layout, area } = this;
    return {
      layout,
      left: area.left,
      top: area.top + (area.height - layout.height) * SHARES[this.#alignY],
      width: area.width,
      align: SHARES[this.#alignX],
      drop: this.#drop,
    };
  }
}

/** What all texts depend on, as it was when they were last laid out together. */
const drawn = { scale: 1, fonts: 0 };
let renewed = false;

/** Lays every text of the scene out anew; the letters drawn so far are of no more use. */
function renewTexts(): void {
  drawn.scale = game.pixelScale;
  drawn.fonts = fontChanges();
  renewed = true;
  glyphAtlas.clear();
  for (const text of game.scene?.getComponentsInChildren(TextDrawing) ?? []) text.relayout();
}

game.events.on('resize', () => {
  if (drawn.scale !== game.pixelScale) renewTexts();
});
game.events.on('after-draw', () => {
  // The atlas holds all that is in sight now, so this much room and as much again is enough.
  if (renewed) glyphAtlas.makeRoom();
  renewed = false;
  if (glyphAtlas.full || drawn.fonts !== fontChanges()) renewTexts();
});
