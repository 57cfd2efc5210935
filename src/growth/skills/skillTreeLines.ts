import { Component } from '../../engine';
import { Curves } from '../../engine/ui';
import type { SkillTreeRoute } from './skillTreeLayout';

/** Strokes over one another, the widest below. */
const LAYERS = {
  learned: [
    { width: 14, color: '#bd67222e' },
    { width: 9, color: '#53311c' },
    { width: 6, color: '#df802f' },
    { width: 2, color: '#f8b15c' },
  ],
  open: [
    { width: 8, color: '#111111' },
    { width: 4.5, color: '#55534f' },
    { width: 1.25, color: '#77716a' },
  ],
} as const;

/** Draws the lines of one stage. Each is finished before the next, so that crossings look laid over one another. */
export class SkillTreeLines extends Component {
  private drawn = '';

  render(routes: readonly SkillTreeRoute[]): void {
    const key = routes
      .map(({ learned, points }) => `${learned ? 1 : 0}:${points.map(({ x, y }) => `${x},${y}`).join(';')}`)
      .join('|');
    if (key === this.drawn) return;
    this.drawn = key;
    const lines = this.node.getComponent(Curves) ?? this.node.addComponent(Curves);
    lines.curves = routes.map(({ points, learned }) => ({
      points,
      strokes: LAYERS[learned ? 'learned' : 'open'],
    }));
  }
}
