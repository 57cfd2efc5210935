import { Node } from '../../engine';
import { EditBox, ProgressBar, Slider } from '../../engine/ui';
import { LocalizedLabel } from '../widgets/localizedLabel';
import { bar } from './bars';
import { put } from './layout';
import { picture, piece } from './pictures';
import { textLook, type Words } from './text';
import { colors, textStyles } from './theme';

/** A slider whose bar is filled up to the handle. */
class FilledSlider extends Slider {
  bar: ProgressBar | null = null;

  override get progress(): number {
    return super.progress;
  }
  override set progress(value: number) {
    super.progress = value;
    if (this.bar) this.bar.progress = super.progress;
  }
}

export interface SliderOptions {
  name?: string;
  width: number;
  progress?: number;
}

const KNOB = 68;

/** The component, for bindings, is `node.getComponentInChildren(Slider)`. */
export function slider({ name = 'Slider', width, progress = 0 }: SliderOptions): Node {
  const node = new Node(name, { width, height: 78 });
  const track = node.addChild(bar('progress', { name: 'Track', width, height: 34 }));
  // The knob stays on the track at both ends.
  const range = node.addChild(new Node('Range', { width: width - KNOB + 8, height: 78 }));
  const handle = range.addChild(picture(piece('slider-knob'), { name: 'Knob', width: KNOB, height: KNOB }));
  range.addComponent(FilledSlider, { handle, bar: track.getComponent(ProgressBar), progress });
  // The ends of the track belong to the slider as well.
  node.on('touch-start', (touch) => range.emit('touch-start', touch));
  node.on('touch-move', (touch) => range.emit('touch-move', touch));
  return node;
}

export interface InputOptions {
  name?: string;
  width: number;
  height?: number;
  /** Shown while nothing is written. */
  hint?: Words;
  maxLength?: number;
  size?: number;
  align?: 'left' | 'center';
  /** Room at the right end for a button that lies on the box. */
  endRoom?: number;
}

/** A box to write in. What is written is `text` of the `EditBox` on its child "Text". */
export function input(options: InputOptions): Node {
  const { name = 'Input', width, height = 84, hint = '', maxLength = 0, size = 26, align = 'left' } = options;
  const node = picture(piece('input'), { name, width, height });
  const field = new Node('Text', { width: width - 56 - (options.endRoom ?? 0), height: height - 12 });
  put(node, field, 28, 6);
  const box = field.addComponent(EditBox, {
    ...textLook(textStyles.body, colors.text, size),
    alignX: align,
    maxLength,
    placeholderColor: colors.textFaint,
    placeholder: typeof hint === 'string' ? hint : '',
  });
  // The frame belongs to it, but for a button on it.
  node.on('touch-end', ({ target }) => target === node && box.focus());
  if (typeof hint !== 'string') field.addComponent(LocalizedLabel, { ...hint, placeholder: true });
  return node;
}
