import type { Node } from '../../engine';
import { Alignment } from '../../engine/ui';

/** Each margin with the switch that makes it a share of the parent instead of design units. */
const MARGINS = [
  ['top', 'relativeTop'],
  ['bottom', 'relativeBottom'],
  ['left', 'relativeLeft'],
  ['right', 'relativeRight'],
  ['centerX', 'relativeCenterX'],
  ['centerY', 'relativeCenterY'],
] as const;

/** Scales the margins of a page's parts with its content, always from those they were made with. */
export class MenuWidgetLayout {
  private readonly authored = new WeakMap<Alignment, readonly number[]>();

  align(node: Node, scale = 1): void {
    const widget = node.getComponent(Alignment);
    if (!widget) throw new Error(`Missing layout Widget: ${node.name}`);
    const margins = this.authored.get(widget) ?? MARGINS.map(([margin]) => widget[margin]);
    this.authored.set(widget, margins);
    for (const [place, [margin, relative]] of MARGINS.entries()) {
      widget[margin] = margins[place]! * (widget[relative] ? 1 : scale);
    }
    widget.align();
  }
}
