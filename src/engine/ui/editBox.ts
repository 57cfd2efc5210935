import { listenTo } from '../../base/listenTo';
import { type Undo, undoAll } from '../../base/undo';
import { game } from '../core/game';
import type { Node } from '../core/node';
import { type Color, channels } from '../draw/color';
import { layoutText, type TextLayout } from '../text/textLayout';
import { TextDrawing } from './textDrawing';

declare module '../core/node' {
  interface NodeEvents {
    /** The player changed the text of the edit box on this node. */
    'text-changed': string;
  }
}

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * Text that the player writes. While it is edited a field of the page lies over the node, so that every keyboard and
 * input method works as the device knows it.
 */
export class EditBox extends TextDrawing {
  /** Most characters that can be entered, counted in code points; 0 for no limit. */
  maxLength = 0;
  #multiline = false;
  #placeholder = '';
  #placeholderColor: Color = '#ffffff80';
  #field: Field | null = null;
  #composing = false;
  #undos: Undo[] = [];
  #fieldEnds: Undo[] = [];

  constructor(node: Node) {
    super(node);
    this.alignX = 'left';
  }

  /** Lines wrap and the return key begins a new one; they start at the top. */
  get multiline(): boolean {
    return this.#multiline;
  }
  set multiline(value: boolean) {
    this.#multiline = value;
    this.alignY = value ? 'top' : 'middle';
    this.relayout();
  }

  /** Shown while the text is empty. */
  get placeholder(): string {
    return this.#placeholder;
  }
  set placeholder(value: string) {
    this.#placeholder = value;
    this.relayout();
  }

  get placeholderColor(): Color {
    return this.#placeholderColor;
  }
  set placeholderColor(value: Color) {
    this.#placeholderColor = value;
    this.relayout();
  }

  override get text(): string {
    return super.text;
  }
  override set text(value: string) {
    super.text = value;
    if (this.#field && !this.#composing && this.#field.value !== value) this.#field.value = value;
  }

  /** Switched off, the text stays in sight but cannot be changed by the player. */
  override get enabled(): boolean {
    return super.enabled;
  }
  override set enabled(value: boolean) {
    super.enabled = value;
    this.#showText();
  }

  /** Whether the player is writing here. */
  get hasFocus(): boolean {
    return this.#field !== null;
  }

  focus(): void {
    if (this.#field || !this.enabledInHierarchy) return;
    const field = document.createElement(this.multiline ? 'textarea' : 'input');
    this.#field = field;
    field.value = this.text;
    field.placeholder = this.#placeholder;
    field.autocomplete = 'off';
    field.spellcheck = false;
    this.#fieldEnds = this.#listen(field);
    this.#place();
    game.holder?.appendChild(field);
    this.#showText();
    field.focus();
  }

  blur(): void {
    const field = this.#field;
    if (!field) return;
    this.#field = null;
    this.#composing = false;
    undoAll(this.#fieldEnds);
    this.#take(field);
    field.remove();
    this.#showText();
  }

  override onEnable(): void {
    super.onEnable();
    this.node.isControl = true;
    this.#undos = [this.node.on('touch-start', () => {}), this.node.on('touch-end', () => this.focus())];
  }

  override onDisable(): void {
    undoAll(this.#undos);
    this.blur();
  }

  /** The node may move while its text is edited, as windows do when they open. */
  override lateUpdate(): void {
    if (this.#field) this.#place();
  }

  override onResize(): void {
    this.relayout();
  }

  protected override fitNode(): void {}

  protected override get shown(): boolean {
    return this.text !== '' || this.#placeholder !== '';
  }

  protected override makeLayout(): TextLayout {
    const changes = this.text ? {} : { color: this.#placeholderColor };
    const run = { text: this.text || this.#placeholder, style: this.styleWith(changes, this.fontSize) };
    const { width, height } = this.area;
    const lineHeight = this.lineHeightAt(this.fontSize);
    const layout = layoutText([run], this.fontSize, lineHeight, this.#multiline ? width : undefined);
    if (!this.#multiline) return firstPart(layout, width);
    // What does not fit can be reached while it is edited.
    const lines = layout.lines.filter(({ middle }) => middle + lineHeight / 2 <= height + 1);
    return { ...layout, lines, height: lines.length * lineHeight };
  }

  #listen(field: Field): Undo[] {
    let isLeaving = false;
    return [
      listenTo(field, 'compositionstart', () => {
        this.#composing = true;
      }),
      listenTo(field, 'compositionend', () => {
        this.#composing = false;
        this.#take(field);
      }),
      listenTo(field, 'input', () => {
        // Half-written characters are the input method's business.
        if (!this.#composing) this.#take(field);
      }),
      listenTo(field, 'keydown', ({ key, isComposing }: KeyboardEvent) => {
        const ends = key === 'Escape' || (key === 'Enter' && !this.multiline);
        if (ends && !isComposing) this.blur();
      }),
      listenTo(field, 'blur', () => this.blur()),
      // Touches on the drawing do not take the focus away by themselves. As the keyboard closes, the page moves: below
      // a finger that is still down, a button would slip away. What was written is there before the button acts.
      listenTo(document, 'pointerdown', ({ target }: Event) => {
        isLeaving = target !== field;
      }),
      listenTo(document, 'pointerup', () => isLeaving && this.blur(), true),
    ];
  }

  /** While it is edited the field shows the text. */
  #showText(): void {
    this.view.visible = this.#field === null;
  }

  /** Takes over what the player wrote, cut to the most that is allowed. */
  #take(field: Field): void {
    let { value } = field;
    const excess = this.maxLength > 0 ? [...value].length - this.maxLength : 0;
    if (excess > 0) {
      // What was written last stands before the caret.
      const caret = field.selectionStart ?? value.length;
      const before = [...value.slice(0, caret)].slice(0, -excess).join('');
      value = [...(before + value.slice(caret))].slice(0, this.maxLength).join('');
      field.value = value;
      field.setSelectionRange(before.length, before.length);
    }
    if (value === this.text) return;
    super.text = value;
    this.node.emit('text-changed', value);
  }

  /** Lays the field over the node: as large as in the design, then scaled as the game is. */
  #place(): void {
    const field = this.#field!;
    const { node } = this;
    const matrix = node.worldMatrix;
    const { left, top, width, height } = this.area;
    const { scale, height: screenHeight } = game.screen;
    const { offsetLeft, offsetTop } = game.renderer.canvas as HTMLCanvasElement;
    const corner = node.toWorld(left, -top);
    const style = this.styleWith({}, this.fontSize);
    const lineHeight = this.lineHeightAt(this.fontSize);
    const { r, g, b, a } = channels(this.color);
    const rules: Partial<CSSStyleDeclaration> = {
      position: 'absolute',
      left: `${offsetLeft + corner.x * scale}px`,
      top: `${offsetTop + (screenHeight - corner.y) * scale}px`,
      width: `${width}px`,
      height: `${height}px`,
      transform: `matrix(${matrix.a * scale}, ${-matrix.b * scale}, ${-matrix.c * scale}, ${matrix.d * scale}, 0, 0)`,
      transformOrigin: '0 0',
      boxSizing: 'border-box',
      margin: '0',
      padding: '0',
      border: '0',
      outline: 'none',
      background: 'transparent',
      resize: 'none',
      color: `rgba(${r}, ${g}, ${b}, ${a / 255})`,
      font: style.face.css(this.fontSize),
      lineHeight: this.multiline ? `${lineHeight}px` : `${height}px`,
      textAlign: this.alignX,
    };
    Object.assign(field.style, rules);
  }
}

/** One line that does not reach beyond the box. */
function firstPart(layout: TextLayout, width: number): TextLayout {
  const line = layout.lines[0]!;
  if (line.width <= width) return layout;
  const glyphs = line.glyphs.filter(
    ({ character, style, x }) => x + style.face.advance(character) * style.size <= width,
  );
  const end = glyphs.at(-1);
  const shown = end ? end.x + end.style.face.advance(end.character) * end.style.size : 0;
  return { ...layout, lines: [{ ...line, glyphs, width: shown }], width: shown };
}
