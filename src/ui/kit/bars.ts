import type { Node } from '../../engine';
import { ProgressBar, Sprite } from '../../engine/ui';
import { MultiStageProgressBar } from '../widgets/multiStageProgressBar';
import { put } from './layout';
import { type PieceName, picture, piece } from './pictures';
import { label } from './text';

export type BarKind = 'health' | 'experience' | 'progress' | 'task';

export interface BarOptions {
  name?: string;
  width: number;
  height?: number;
  progress?: number;
  /** Written over the bar; the child "Label". */
  text?: string;
  textSize?: number;
  /** Value and length in pixels at which each stage of an uneven bar ends. */
  stages?: readonly (readonly [value: number, length: number])[];
}

/** Room between a track's edge and its fill. */
const insetOf = (height: number) => 1.25 + height / 8;

/** A track with a fill that `setProgress` moves. */
export function bar(kind: BarKind, options: BarOptions): Node {
  const { name = 'Bar', width, height = 28, progress = 0, text, stages } = options;
  const node = picture(piece('bar-track'), { name, width, height });
  const inset = insetOf(height);
  const fill = fillNode(`bar-fill-${kind}`, height - 2 * inset);
  put(node, fill, inset, inset);
  const props = { bar: fill.getComponent(Sprite), totalLength: width - 2 * inset };
  if (stages) {
    node.addComponent(MultiStageProgressBar, {
      ...props,
      stageProgress: stages.map(([value]) => value),
      stageLength: stages.map(([, length]) => length),
    });
  } else {
    node.addComponent(ProgressBar, props);
  }
  setProgress(node, progress);
  if (text !== undefined) {
    const words = label('count', text, {
      width: width - 20,
      height: Math.max(28, height),
      size: options.textSize,
    });
    node.addChild(words);
  }
  return node;
}

/** The broad bar of the loading screen, with the lantern that rides on its end. */
export function loadingBar(width: number): Node {
  const node = picture(piece('bar-track-large'), { name: 'LoadingBar', width, height: 44 });
  const fill = fillNode('bar-fill-progress', 20);
  put(node, fill, 12, 12);
  const lantern = picture(piece('marker-lantern'), { name: 'Lantern', y: 14 });
  node.addChild(lantern);
  const follow = () => {
    lantern.x = fill.x + fill.width;
  };
  fill.on('size-changed', follow);
  node.addComponent(ProgressBar, { bar: fill.getComponent(Sprite), totalLength: width - 24 });
  follow();
  return node;
}

export function setProgress(node: Node, progress: number): void {
  const component = node.getComponent(ProgressBar);
  if (!component) throw new Error(`"${node.name}" is no bar.`);
  component.progress = progress;
}

function fillNode(name: PieceName, height: number): Node {
  return picture(piece(name), { name: 'Fill', anchorX: 0, width: 0, height });
}
