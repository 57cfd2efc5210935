/*
 * Draws the guide's pointer over a layer: an outlined hole around the target, four dark fields
 * around the hole and a caption beside it. Each call to show computes the hole in the layer's own
 * coordinates, whose origin is the centre, and moves the existing nodes there. Only a call that
 * finds the overlay hidden starts the fade and the pulse; hiding stops them.
 */
import { clamp } from '../../base/clamp';
import { type GuideStep, GuideStepType } from '../../core/guide';
import { text } from '../../core/text/text';
import { isValid, Node, type Rect, type Tween, tween } from '../../engine';
import { Graphics, Label } from '../../engine/ui';
import { colorField } from '../kit/panels';
import { picture, piece } from '../kit/pictures';
import { textLook } from '../kit/text';
import { colors, textStyles } from '../kit/theme';

const DIM = 'rgba(0,0,0,0.608)';
/** Room between the target and the outline. */
const MARGIN = 5;
const CORNER = 10;
/** Seconds in which the outline dims, and lights up again. */
const PULSE = 0.5;
const APPEAR = 0.25;
/**
 * `distance` runs from the hole to the caption's middle, and `edge` is the least distance of that
 * middle from the layer's top or bottom. With a height of 100, an edge of 60 leaves 10 free.
 */
const CAPTION = { width: 560, height: 100, distance: 65, edge: 60 } as const;

/** Points at one place of the screen: an outline around it, a caption, and darkness over everything else. */
export class GuideOverlay {
  readonly root = new Node('ProgressionGuide', { active: false });
  private readonly outside: readonly Node[];
  private readonly highlight: Graphics;
  private readonly instruction: Node;
  private readonly caption: Label;
  private motions: readonly Tween<Node>[] = [];

  constructor(private readonly layer: Node) {
    this.root.layer = layer.layer;
    // Anchored at the lower left corner, so that show can set each field directly by corner and
    // size.
    this.outside = [0, 1, 2, 3].map((side) => {
      const node = colorField(DIM, { name: `Outside${side}`, anchorX: 0, anchorY: 0 });
      node.blocksTouches = true;
      return this.root.addChild(node);
    });
    const outline = { strokeColor: '#ffda5a', lineWidth: 4 };
    this.highlight = this.root.addChild(new Node('Highlight')).addComponent(Graphics, outline);
    const { width, height } = CAPTION;
    this.instruction = this.root.addChild(picture(piece('toast'), { name: 'Instruction', width, height }));
    const look = textLook(textStyles.heading, colors.textTitle, 26);
    this.caption = this.instruction.addComponent(Label, { ...look, fit: 'shrink', wrap: true });
    layer.addChild(this.root);
  }

  hide(): void {
    // The pulse repeats for ever and would go on running on a hidden overlay.
    for (const motion of this.motions) motion.stop();
    this.motions = [];
    // The root may already have been destroyed along with its layer.
    if (isValid(this.root)) this.root.active = false;
  }

  /**
   * `box` is the target's place in world coordinates. Until `delay` seconds have passed nothing can be seen, but
   * everything else is out of reach at once.
   */
  show(box: Rect, step: GuideStep, delay = 0): void {
    const { root, layer } = this;
    root.setSize(layer.width, layer.height);
    const halfWidth = layer.width / 2;
    const halfHeight = layer.height / 2;
    const from = layer.toLocal(box.x, box.y);
    const to = layer.toLocal(box.x + box.width, box.y + box.height);
    // The hole is cut off at the layer's borders, so no side field gets a negative size.
    const left = Math.max(-halfWidth, from.x - MARGIN);
    const bottom = Math.max(-halfHeight, from.y - MARGIN);
    const right = Math.min(halfWidth, to.x + MARGIN);
    const top = Math.min(halfHeight, to.y + MARGIN);
    // A target wholly off the layer leaves no hole: on a layer 720 wide, one that starts at x =
    // 405 gives left 400 and right 360.
    if (right <= left || top <= bottom) {
      this.hide();
      return;
    }
    // A call while the overlay is visible only moves it; the delay is then ignored.
    if (!root.active) this.appear(delay);

    // Left and right take the full height, below and above only the hole's width, so the fields
    // never overlap and darken twice. On a 720 by 1602 layer, a hole from -105 to 105 across and
    // -55 to 55 up gives sides 255 wide, and 210 by 746 below and above.
    const sides: [x: number, y: number, width: number, height: number][] = [
      [-halfWidth, -halfHeight, left + halfWidth, 2 * halfHeight],
      [right, -halfHeight, halfWidth - right, 2 * halfHeight],
      [left, -halfHeight, right - left, bottom + halfHeight],
      [left, top, right - left, halfHeight - top],
    ];
    for (const [place, [x, y, width, height]] of sides.entries()) {
      // For a step that is not forced the fields are off, so they neither darken nor block
      // touches.
      this.outside[place]!.set({ x, y, width, height, active: step.type === GuideStepType.Forced });
    }
    this.highlight
      .clear()
      .roundRect(left, bottom, right - left, top - bottom, CORNER)
      .stroke();

    const below = step.content_offset === 2;
    const { distance, edge, width } = CAPTION;
    const y = below ? bottom - distance : top + distance;
    // Keeps the caption on the layer: at a width of 720 its middle stays between -80 and 80, even
    // for a target in a corner.
    this.instruction.setPosition(
      clamp((left + right) / 2, -halfWidth + width / 2, halfWidth - width / 2),
      clamp(y, -halfHeight + edge, halfHeight - edge),
    );
    // An empty content also falls back to the standard text, which matches the side the caption is
    // on.
    this.caption.text = step.content || text(below ? 'guide_click_below' : 'guide_click_above');
  }

  private appear(delay: number): void {
    const { root, highlight } = this;
    // Active at once but transparent, so the fields already take touches while the delay runs.
    root.set({ active: true, opacity: 0 });
    this.motions = [
      tween(root).delay(delay).to(APPEAR, { opacity: 255 }).start(),
      tween(highlight.node)
        .to(PULSE, { opacity: 110 }, { easing: 'sineInOut' })
        .to(PULSE, { opacity: 255 }, { easing: 'sineInOut' })
        .repeatForever()
        .start(),
    ];
  }

  /**
   * Hiding comes first, so that no motion is left running on destroyed nodes.
   */
  destroy(): void {
    this.hide();
    if (isValid(this.root)) this.root.destroy();
  }
}
