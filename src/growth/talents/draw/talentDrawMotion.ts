/*
 * Turns the record of a draw and a running clock into the look of cards, dice, flying points and
 * the level badge. `onLoad` builds the effects out of `parts`, which therefore have to be set
 * before. `present` takes in a record and may set the clock back, `update` moves the clock on, and
 * both end in `paint`, which asks the timeline for the local time of each card and die. `cancel`
 * drops the record, and with it `update` comes to rest.
 */
import { Component, Node } from '../../../engine';
import { setText } from '../../../ui/kit';
import type { TalentCard } from '../talentCard';
import type { TalentDrawView } from '../talentPageState';
import { border, CLIPS, DrawEffect, landing, liftOff, pillar } from './drawEffects';
import {
  cardTime,
  type DrawPlayback,
  dieStart,
  FLIGHT,
  flightStart,
  glowShare,
  isCardShown,
  isFaceShown,
  POINTS_FADE,
  POINTS_SHOWN,
  playbackEnd,
  pulseAt,
  settled,
  TRAIL,
} from './drawTimeline';
import { pointTrail } from './pointTrail';
import { diePoints, pointsLabel, type TalentDie } from './talentDie';

/**
 * Slots for cards and dice. `paint` walks all five dice even for a draw of one, so `parts.dice`
 * needs five entries.
 */
const MOST = 5;
const BORDER_START = 0.96;
const PILLAR_START = 1.03;
const LIFT_SECONDS = 0.5;
/**
 * Seconds on the die's own clock, thus 1.1 after the roll has taken over from the lift.
 */
const LANDING_START = 1.6;
/**
 * Growth of the badge at a pulse of 1, which gives a scale of 1.13.
 */
const SWELLING = 0.13;

export interface DrawParts {
  readonly panel: Node;
  readonly cards: readonly TalentCard[];
  readonly dice: readonly TalentDie[];
  /** Where the points go; counts the draw level up. */
  readonly badge: Node;
  /** Shown once the dice lie. */
  readonly results: readonly Node[];
}

interface CardEffects {
  readonly flip: DrawEffect;
  readonly border: DrawEffect;
  readonly pillar: DrawEffect;
}

interface DieEffects {
  readonly turn: DrawEffect;
  readonly landing: DrawEffect;
  readonly trail: DrawEffect;
  readonly impact: DrawEffect;
  readonly points: Node;
}

/**
 * Plays a draw: cards turn over, dice fall, and their points fly into the draw level. What is seen follows from
 * the record and the time since the beginning alone, so it is right at any frame rate.
 */
export class TalentDrawMotion extends Component {
  parts!: DrawParts;
  private cardEffects: readonly CardEffects[] = [];
  private dieEffects: readonly DieEffects[] = [];
  private draw: TalentDrawView | null = null;
  /** What the dice showed before they were thrown. */
  private facesBefore: readonly number[] = [];
  private reveal = false;
  /**
   * Index from 0 of the single die in motion; -1 when the whole batch moves.
   */
  private rethrown = -1;
  private time = 0;
  private playing = false;

  /** The player has to wait for the end. */
  get isPlaying(): boolean {
    return this.playing;
  }

  override onLoad(): void {
    const { panel, cards, dice } = this.parts;
    const effects = panel.addChild(new Node('DrawEffects'));
    const trails = effects.addChild(new Node('PointTrails'));
    const points = effects.addChild(new Node('FlyingPoints'));
    this.cardEffects = cards.map(({ node }) => ({
      flip: new DrawEffect(node, 'Flip', { scale: 1.86 }),
      border: new DrawEffect(node, 'QualityBorder', { y: -5 }),
      pillar: new DrawEffect(node, 'RainbowReveal', { scale: 1.6 }),
    }));
    // Trail, impact and points hang in containers on the panel instead of on the die, because
    // `paintFlight` places them by the panel's coordinates.
    this.dieEffects = dice.map(({ node }) => ({
      turn: new DrawEffect(node, 'Turn'),
      landing: new DrawEffect(node, 'Landing'),
      trail: new DrawEffect(trails, 'Trail'),
      impact: new DrawEffect(effects, 'Impact', { scale: 1.25 }),
      points: points.addChild(pointsLabel('Points', '#ffe29a')),
    }));
    // Hides what was just built, so it has to come after both lists are filled.
    this.cancel();
  }

  override onDisable(): void {
    // The view keeps its confirm button locked while this is true, so a disabled motion must not
    // leave it set.
    this.playing = false;
  }

  override update(dt: number): void {
    if (!this.draw) return;
    this.time += dt;
    this.paint(this.draw);
  }

  /** `reveal` begins a new batch; `rethrownDie` is the number of a die that was thrown again, or 0. */
  present(draw: TalentDrawView, reveal: boolean, rethrownDie: number): void {
    // With neither flag the clock runs on, so a mere refresh of the same draw does not restart
    // what is playing.
    if (reveal || rethrownDie > 0) {
      // Read from the old record before it is replaced below. If die 2 of [3, 6, 1, 2, 5] is
      // thrown again, `rethrown` becomes 1 and its lift starts from the 6; a new batch starts from
      // ones.
      this.facesBefore = reveal || !this.draw ? Array(MOST).fill(1) : this.draw.dice;
      this.time = 0;
      this.reveal = reveal;
      this.rethrown = reveal ? -1 : rethrownDie - 1;
    }
    this.draw = draw;
    this.paint(draw);
  }

  cancel(): void {
    this.draw = null;
    this.playing = false;
    for (const { flip, border, pillar } of this.cardEffects)
      for (const effect of [flip, border, pillar]) effect.hide();
    for (const { turn, landing, trail, impact, points } of this.dieEffects) {
      for (const effect of [turn, landing, trail, impact]) effect.hide();
      points.active = false;
    }
    for (const result of this.parts.results) result.active = false;
  }

  private paint(draw: TalentDrawView): void {
    const { time } = this;
    const playback: DrawPlayback = {
      cards: Math.min(MOST, draw.cells.length),
      dice: Math.min(MOST, draw.dice.length),
      reveal: this.reveal,
      rethrown: this.rethrown,
    };
    // A draw without dice never counts as known, so its results stay hidden.
    const known = playback.dice > 0 && time >= settled(playback);
    for (const result of this.parts.results) result.active = known;
    for (let card = 0; card < playback.cards; card++)
      this.paintCard(card, draw.cells[card]!.quality, cardTime(playback, card, time));

    let arrived = 0;
    let swelling = 0;
    // Goes through the unused slots as well: they get a flight time of -1, which hides their trail
    // and points.
    for (let die = 0; die < MOST; die++) {
      const flight = time - flightStart(playback, die);
      const present = die < playback.dice;
      if (present) this.paintDie(die, draw.dice[die]!, time - dieStart(playback, die));
      this.parts.dice[die]!.value.active = present && known && flight < 0;
      this.paintFlight(die, draw.dice[die], present ? flight : -1);
      if (!present || flight < FLIGHT) continue;
      arrived++;
      // Pulses that overlap do not add up; the strongest one sets the size.
      swelling = Math.max(swelling, pulseAt(flight - FLIGHT));
    }
    const { badge } = this.parts;
    // With two dice arrived the badge reads `arrivalLevels[1]`, so the record needs one entry per
    // die.
    setText(badge, arrived === 0 ? draw.level : draw.arrivalLevels[arrived - 1]!);
    badge.setScale(1 + SWELLING * swelling);
    this.playing = time < playbackEnd(playback);
  }

  private paintCard(index: number, quality: number, time: number): void {
    const { body, glow } = this.parts.cards[index]!;
    const effects = this.cardEffects[index]!;
    const shown = isCardShown(time);
    const light = glowShare(time);
    body.active = shown;
    // At half light the glow has a scaleY of 0.85 and an opacity of 128.
    glow.set({ active: shown, scaleY: 0.7 + 0.3 * light, opacity: Math.round(255 * light) });
    // A card that still waits has a negative time and is held at the beginning of the flip; border
    // and pillar are given the negative time as it is.
    effects.flip.sample(CLIPS.flip, Math.max(0, time));
    effects.border.sample(border(quality), time - BORDER_START);
    effects.pillar.sample(pillar(quality), time - PILLAR_START);
  }

  private paintDie(index: number, face: number, time: number): void {
    const effects = this.dieEffects[index]!;
    // After a single rethrow the other dice show their face at once and get neither turn nor
    // landing.
    const moves = this.rethrown < 0 || this.rethrown === index;
    const before = this.facesBefore[index] ?? face;
    this.parts.dice[index]!.face.active = !moves || isFaceShown(time);
    // At 0.3 seconds the die is still lifting off with its old face; at 0.8 it is 0.3 seconds into
    // the roll.
    if (!moves) effects.turn.hide();
    else if (time < LIFT_SECONDS) effects.turn.sample(liftOff(before), Math.max(0, time));
    else effects.turn.sample(CLIPS.roll, time - LIFT_SECONDS);
    effects.landing.sample(moves ? landing(face) : null, time - LANDING_START);
  }

  /** `time` is below 0 before the points leave. */
  private paintFlight(index: number, face: number | undefined, time: number): void {
    const { trail, impact, points } = this.dieEffects[index]!;
    const { badge, dice } = this.parts;
    impact.node.setPosition(badge.x, badge.y);
    // Sampled ahead of the early return, because the impact begins when the flight ends and must
    // not depend on the trail being visible.
    impact.sample(CLIPS.impact, time - FLIGHT);
    if (time < 0 || time >= TRAIL || face === undefined) {
      trail.hide();
      points.active = false;
      return;
    }
    const { node, value } = dice[index]!;
    const way = pointTrail({ x: node.x + value.x, y: node.y + value.y }, badge);
    trail.node.set({ x: way.x, y: way.y, scale: way.scale, angle: way.angle });
    trail.sample(way.clip, way.clipTime(time));
    points.active = time < POINTS_SHOWN;
    setText(points, diePoints(face));
    // Stays at 1 until `POINTS_FADE` seconds before `POINTS_SHOWN`, then falls evenly to 0.
    const left = Math.min(1, Math.max(0, (POINTS_SHOWN - time) / POINTS_FADE));
    // The points ride at the head of the trail, which is looked up by the trail's current frame,
    // so the trail is sampled first.
    points.set({ ...way.head(trail.frame), opacity: Math.round(255 * left) });
  }
}
