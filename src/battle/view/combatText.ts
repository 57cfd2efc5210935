import { Node } from '../../engine';
import type { FontAsset } from '../../engine/assets';
import { type Color, Label, rgba } from '../../engine/ui';
import type { Point } from '../sim/snapshot';
import type { BattleTeamId } from '../sim/vocabulary';
import { projectBattleCriticalText } from './actorTexts';
import { discard } from './viewSpace';

export type PopupKind = 'damage' | 'critical' | 'shield' | 'heal' | 'miss' | 'immune' | 'coin' | 'custom';

interface PopupOptions {
  readonly targetSide?: BattleTeamId;
  readonly color?: Color;
  readonly outlineColor?: Color;
  /** Exactly here, instead of scattered about the head. */
  readonly anchor?: Point;
  /** What it should not hide. */
  readonly clearOf?: readonly TextBox[];
}

/** The room that a text takes: its middle, and how far it reaches from there. */
export interface TextBox extends Point {
  readonly half: number;
  readonly tall: number;
}

interface Colors {
  readonly text: Color;
  readonly outline: Color;
}

const COLORS: Readonly<Record<PopupKind, Colors>> = {
  damage: { text: rgba(255, 222, 55), outline: rgba(24, 18, 4) },
  critical: { text: rgba(255, 166, 32), outline: rgba(24, 18, 4) },
  shield: { text: rgba(96, 203, 255), outline: rgba(9, 38, 74, 230) },
  heal: { text: rgba(87, 255, 130), outline: rgba(8, 58, 24, 230) },
  miss: { text: rgba(230, 230, 230), outline: rgba(36, 36, 36, 230) },
  immune: { text: rgba(196, 232, 255), outline: rgba(22, 54, 84, 230) },
  coin: { text: rgba(255, 218, 69), outline: rgba(89, 55, 3, 230) },
  custom: { text: rgba(255, 255, 255), outline: rgba(34, 34, 34, 230) },
};
const HERO_HURT: Colors = { text: rgba(255, 73, 73), outline: rgba(49, 9, 9, 221) };

const POOL_SIZE = 40;
const VALUE_SIZE = 24;
const CRITICAL_LIFT = 12;

interface Key {
  readonly time: number;
  readonly value: number;
}

// Seconds since the text appeared.
const POP_END = 0.0667;
const FIRST_SETTLE_END = 0.1;
const SETTLED = 0.1667;
const RISE_END = 0.4;
const FADE_START = 0.4667;
const LIFETIME = 0.6667;

const SCALE_KEYS: readonly Key[] = [
  { time: 0, value: 1 },
  { time: POP_END, value: 1.864 },
  { time: FIRST_SETTLE_END, value: 1.706 },
  { time: SETTLED, value: 1 },
];

const SLOW_RISE = 0.914;
const FAST_RISE = 33.46;
const FULL_RISE = 100.95;

function scaleAt(age: number): number {
  if (age >= SETTLED) return 1;
  const next = SCALE_KEYS.findIndex(({ time }) => age < time);
  const from = SCALE_KEYS[next - 1]!;
  const to = SCALE_KEYS[next]!;
  return from.value + ((to.value - from.value) * (age - from.time)) / (to.time - from.time);
}

/** Creeps, speeds up, then goes on evenly. */
function riseAt(age: number): number {
  if (age < SETTLED) return (SLOW_RISE * age) / SETTLED;
  if (age < RISE_END)
    return SLOW_RISE + (FAST_RISE - SLOW_RISE) * ((age - SETTLED) / (RISE_END - SETTLED)) ** 2;
  return FAST_RISE + ((FULL_RISE - FAST_RISE) * (age - RISE_END)) / (LIFETIME - RISE_END);
}

const between = (low: number, high: number) => low + Math.random() * (high - low);

/** How far texts lie about the head, and by which share of that each place follows the one before. */
const SCATTER = { x: 50, y: 20, stepX: 0.7549, stepY: 0.5698 } as const;
/** Of these, the place that hides least is taken. Each lies a little farther to the side and higher. */
const PLACES = 32;
/** Half the height of a text, and of one with a badge below it. */
const TALL = { text: 12, critical: 22 } as const;
/** Beside a text. */
const MARGIN = 5;

/** An even row of shares from -1 to 1, beginning in the middle. */
const evenly = (step: number, count: number) => 2 * ((0.5 + step * count) % 1) - 1;

/** The room of a text that has settled, at the place where it began, and the seconds since then. */
interface Place extends TextBox {
  readonly age: number;
}

/** Seconds from now: a new text has popped up, has settled, and goes. Older ones rise through it meanwhile. */
const MOMENTS = [0.12, 0.25, 0.45];

function boxAt({ x, y, half, tall, age }: Place, later: number): TextBox {
  const then = age + later;
  const size = then < LIFETIME ? scaleAt(then) : 0;
  return { x, y: y + riseAt(then), half: half * size, tall: tall * size };
}

/** How much of the others one hides, as far as that is less than `most`. */
function hiddenBy({ x, y, half, tall }: TextBox, others: readonly TextBox[], most: number): number {
  let hidden = 0;
  for (const other of others) {
    const wide = half + other.half - Math.abs(x - other.x);
    const high = tall + other.tall - Math.abs(y - other.y);
    if (wide > 0 && high > 0) hidden += wide * high;
    if (hidden >= most) break;
  }
  return hidden;
}

interface Popup {
  readonly node: Node;
  readonly content: Node;
  readonly value: Label;
  /** Hangs in the content of criticals only: the renderer would move it with every other number as well. */
  readonly badge: Label;
  age: number;
  x: number;
  y: number;
}

const placeOf = ({ value, badge, x, y, age }: Popup): Place => {
  const tall = badge.node.parent ? TALL.critical : TALL.text;
  return { x, y, half: value.textWidth / 2 + MARGIN, tall, age };
};

function createPopup(home: Node, font: FontAsset): Popup {
  const node = home.addChild(
    new Node('ItemBattleFloatText', { width: 220, height: 80, active: false, layer: home.layer }),
  );
  const content = node.addChild(new Node('floatContentRoot', { width: 220, height: 80 }));
  const value = content.addChild(new Node('valueLabel', { width: 180, height: 48 })).addComponent(Label, {
    font,
    weight: font.weight,
    fontSize: VALUE_SIZE,
    lineHeight: 30,
    fit: 'shrink',
    wrap: true,
    outlineWidth: 2,
  });
  const badge = content
    .addChild(new Node('criticalBadge', { width: 81, height: 34, y: -18 }))
    .addComponent(Label, {
      font,
      weight: font.weight,
      fontSize: 18,
      lineHeight: 22,
      fit: 'none',
      wrap: true,
      bold: true,
      italic: true,
      color: rgba(250, 173, 20),
      outlineColor: rgba(0, 0, 0),
      outlineWidth: 1,
    });
  badge.node.removeFromParent();
  return { node, content, value, badge, age: 0, x: 0, y: 0 };
}

/** The numbers and words that rise from whoever was hit. All its nodes are made before the battle begins. */
export class BattlePopupView {
  /** Oldest first. */
  private active: Popup[] = [];
  private pool: Popup[] = [];
  private enabled = true;
  private placesTried = 0;
  private home: Node | null = null;

  constructor(private readonly root: Node) {}

  prepare(font: FontAsset): void {
    this.clear();
    if (!this.root.isValid) return;
    const home = this.root.addChild(new Node('Popups', { layer: this.root.layer }));
    // They come and go all the time: the renderer need not list the names and health bars anew for each.
    home.view.enableRenderGroup();
    this.home = home;
    for (let i = 0; i < POOL_SIZE; i++) this.pool.push(createPopup(home, font));
  }

  /** `x` and `y` are the place of the target's head. */
  show(id: number, text: string, kind: PopupKind, x: number, y: number, options: PopupOptions = {}): void {
    if (!this.enabled || !this.root.isValid) return;
    // When all are in use, the oldest serves again.
    const popup = this.pool.pop() ?? this.active.shift();
    if (!popup) return;

    const { targetSide, anchor, clearOf = [] } = options;
    const critical = kind === 'critical';
    const heroHurt = targetSide === 'player' && (critical || kind === 'damage');
    const colors = heroHurt ? HERO_HURT : COLORS[kind];
    popup.value.assign({
      text,
      color: options.color ?? colors.text,
      outlineColor: options.outlineColor ?? colors.outline,
    });
    popup.value.node.setPosition(0, critical ? CRITICAL_LIFT : 0);
    if (critical) {
      popup.badge.text = projectBattleCriticalText();
      popup.content.addChild(popup.badge.node);
    } else {
      popup.badge.node.removeFromParent();
    }

    Object.assign(popup, { x, y: y + 50, age: 0 });
    const place = anchor ?? this.placeAbout(placeOf(popup), clearOf);
    popup.x = place.x;
    popup.y = place.y;
    this.moveToFront();
    const { node } = popup;
    node.name = `Damage-${id}`;
    node.setPosition(popup.x, popup.y);
    node.setScale(1);
    node.opacity = 255;
    popup.content.setScale(between(0.9, 1.1));
    node.moveToFront();
    node.active = true;
    this.active.push(popup);
  }

  update(dt: number): void {
    if (!Number.isFinite(dt) || dt <= 0) return;
    for (let i = this.active.length - 1; i >= 0; i--) {
      const popup = this.active[i]!;
      popup.age += dt;
      const { age, node } = popup;
      if (age >= LIFETIME) {
        this.release(i);
        continue;
      }
      node.setScale(scaleAt(age));
      node.setPosition(popup.x, popup.y + riseAt(age));
      node.opacity = age <= FADE_START ? 255 : (255 * (LIFETIME - age)) / (LIFETIME - FADE_START);
    }
  }

  /** Above the names and bars that came or moved since. */
  moveToFront(): void {
    this.home?.moveToFront();
  }

  getActiveCount(): number {
    return this.active.length;
  }

  setEnabled(enabled: boolean): void {
    this.enabled = enabled;
    if (!enabled) while (this.active.length > 0) this.release(this.active.length - 1);
  }

  /** Ends all of them; nothing shows until the next `prepare`. */
  clear(): void {
    for (const { badge } of [...this.active, ...this.pool]) badge.node.destroy();
    if (this.home) discard(this.home);
    this.home = null;
    this.active = [];
    this.pool = [];
  }

  private placeAbout(middle: Place, clearOf: readonly TextBox[]): Point {
    let best = middle;
    let least = Number.POSITIVE_INFINITY;
    const others = this.active.map(placeOf);
    const boxes = MOMENTS.map((later) => [...clearOf, ...others.map((other) => boxAt(other, later))]);
    for (let i = 0; i < PLACES && least > 0; i++) {
      const count = this.placesTried++;
      const out = i / (PLACES - 1);
      const place = {
        ...middle,
        x: middle.x + SCATTER.x * (1 + 1.4 * out) * evenly(SCATTER.stepX, count),
        y: middle.y + SCATTER.y * (3 * out + evenly(SCATTER.stepY, count)),
      };
      let hidden = 0;
      for (let k = 0; k < MOMENTS.length && hidden < least; k++)
        hidden += hiddenBy(boxAt(place, MOMENTS[k]!), boxes[k]!, least - hidden);
      if (hidden >= least) continue;
      least = hidden;
      best = place;
    }
    return best;
  }

  private release(index: number): void {
    const [popup] = this.active.splice(index, 1);
    if (!popup) return;
    popup.node.active = false;
    this.pool.push(popup);
  }
}
