import { text } from '../../core/text/text';
import { Component, type Node } from '../../engine';
import { Alignment, Sprite } from '../../engine/ui';
import { icon, piece, setText, textOf } from '../../ui/kit';
import { describePowerChange, formatPower, interpolatePower, type PowerChange } from './powerChange';

/** Seconds in which the number rolls, and for which the banner stays after the last change. */
const ROLL = 0.6;
const STAY = 1.5;
const LOOKS = {
  up: { color: '#6aff5b', title: 'power_change_up' },
  down: { color: '#ff5b5b', title: 'power_change_down' },
} as const;

/** A banner with the combat power, which rolls from the old value to the new one. */
export class PowerChangeView extends Component {
  ground!: Node;
  title!: Node;
  arrows!: readonly Node[];
  current!: Node;
  delta!: Node;
  private elapsed = 0;
  private playing = false;
  private from = '0';
  private to = '0';
  private displayed = '0';

  /** While it rolls, it goes on from the value in sight. `top` is its distance from the upper edge of the screen. */
  show(change: PowerChange, top: number): void {
    const summary = describePowerChange(change);
    if (!summary) return;
    this.from = this.playing ? this.displayed : change.previous;
    this.to = change.current;
    this.elapsed = 0;
    this.playing = true;
    this.node.active = true;
    this.ground.getComponent(Alignment)!.assign({ top }).align();
    const direction = summary.rising ? 'up' : 'down';
    const { color, title } = LOOKS[direction];
    this.ground.getComponent(Sprite)!.frame = piece(`banner-power-${direction}`);
    for (const arrow of this.arrows) arrow.getComponent(Sprite)!.frame = icon(direction);
    setText(this.title, text(title));
    setText(this.delta, summary.delta);
    for (const words of [this.title, this.delta]) textOf(words)!.color = color;
    this.display(this.from);
  }

  hide(): void {
    this.playing = false;
    this.node.active = false;
  }

  override onDisable(): void {
    this.playing = false;
  }

  override update(dt: number): void {
    if (!this.playing) return;
    this.elapsed += Math.max(0, dt);
    const value = interpolatePower(this.from, this.to, this.elapsed / ROLL);
    if (value !== this.displayed) this.display(value);
    if (this.elapsed >= STAY) this.hide();
  }

  private display(value: string): void {
    this.displayed = value;
    setText(this.current, formatPower(value));
  }
}
