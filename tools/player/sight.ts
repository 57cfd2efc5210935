import type { WebGLRenderer } from 'pixi.js';
import { EventTrigger } from '../../src/core/events';
import { Context } from '../../src/core/serviceContainer';
import { game, type Node } from '../../src/engine';
import { countLeaks } from '../../src/engine/testing/leaks';
import { glyphAtlas } from '../../src/engine/text/glyphAtlas';
import { Button, EditBox, Label, RichText } from '../../src/engine/ui';
import { SCREENS_AHEAD } from '../../src/home/screensAhead';
import { ViewKeys } from '../../src/ui/views/viewKeys';
import { ViewService } from '../../src/ui/views/viewService';
import { RedDot } from '../../src/ui/widgets/redDot';

/** Something on the screen that a finger can reach. Places are page pixels. */
export interface Touchable {
  readonly name: string;
  /** Everything that is written on it. */
  readonly text: string;
  /** A red dot asks for attention. */
  readonly dotted: boolean;
  readonly x: number;
  readonly y: number;
}

export interface Sight {
  /** All that is written on the screen, whether something dims it or not. */
  readonly texts: readonly string[];
  /** What has come and gone since the last look, such as short messages. */
  readonly passed: readonly string[];
  /** The upper ones last. */
  readonly touchables: readonly Touchable[];
}

export interface Supplies {
  readonly letters: number;
  readonly missing: number;
}

const shown = (node: Node): boolean => node.active && node.opacity > 0 && node.scaleX !== 0;

/** As the player reads it: an empty box says what belongs into it. */
function writtenOn(node: Node): string {
  const box = node.getComponent(EditBox);
  if (box) return box.text || box.placeholder;
  const rich = node.getComponent(RichText);
  return rich ? rich.text.replace(/<[^>]+>/g, '') : (node.getComponent(Label)?.text ?? '');
}

function textsIn(node: Node): string[] {
  if (!shown(node)) return [];
  const own = writtenOn(node);
  return [...(own.trim() ? [own] : []), ...node.children.flatMap(textsIn)];
}

function placeOf(node: Node): { x: number; y: number } {
  const { x, y, width, height } = node.localBox;
  return node.toWorld(x + width / 2, y + height / 2);
}

function touchablesIn(node: Node): Touchable[] {
  if (!shown(node)) return [];
  const below = node.children.flatMap(touchablesIn);
  const box = node.getComponent(EditBox);
  if (!box && !node.getComponent(Button)) return below;
  const place = placeOf(node);
  // What lies under a window or outside a list cannot be touched.
  if (!node.contains(game.input.nodeAt(place.x, place.y))) return below;
  const { scale, height } = game.screen;
  const canvas = game.renderer.canvas.getBoundingClientRect();
  const x = canvas.left + place.x * scale;
  const y = canvas.top + (height - place.y) * scale;
  // A box is known by the frame around it.
  const { name } = box ? node.parent! : node;
  const dotted = node.getComponentsInChildren(RedDot).some(({ show }) => show);
  return [{ name, text: textsIn(node).join(' '), dotted, x, y }, ...below];
}

const passing = new Set<string>();
/** Ends the look at every frame, which takes time from the game. */
export const blink = game.events.on('after-update', () => {
  if (game.scene) for (const text of textsIn(game.scene)) passing.add(text);
});

/** What the player sees at this moment. */
export function look(): Sight {
  const { scene } = game;
  const texts = scene ? textsIn(scene) : [];
  const passed = [...passing].filter((text) => !texts.includes(text));
  passing.clear();
  return { texts, passed, touchables: scene ? touchablesIn(scene) : [] };
}

/** What must not pile up from one session to the next. */
export function countLeftovers(): Record<string, number> {
  const events = Reflect.get(EventTrigger, '_subscriptions') as Map<unknown, Map<unknown, unknown>>;
  let listeners = 0;
  for (const targets of events.values()) listeners += targets.size;
  const { texture } = game.renderer as WebGLRenderer;
  // A texture that went leaves its place empty for a while. Letters come in idle moments and stay for all sessions.
  const textures = texture.managedTextures.filter((one) => one && one.label !== 'glyphs').length;
  return { ...countLeaks(), 'game events': listeners, textures };
}

/** Bytes of graphics memory that each picture takes, with its smaller copies. */
export function weighPictures(): Record<string, number> {
  const { managedTextures } = (game.renderer as WebGLRenderer).texture;
  const weights: Record<string, number> = {};
  for (const one of managedTextures) {
    if (!one) continue;
    const { label, pixelWidth, pixelHeight, mipLevelCount } = one;
    const channels = label === 'glyphs' ? 2 : 4;
    const bytes = pixelWidth * pixelHeight * channels * (mipLevelCount > 1 ? 4 / 3 : 1);
    weights[label] = (weights[label] ?? 0) + bytes;
  }
  return weights;
}

/** What the main screen makes in idle moments: letters drawn so far, and screens that are still missing. */
export function lookAtSupplies(): Supplies {
  const letters = glyphAtlas.strikes.reduce((sum, { characters }) => sum + characters.length, 0);
  const views = Context.getService(ViewService);
  const missing = views?.getUI(ViewKeys.MainUI) ? SCREENS_AHEAD.filter((key) => !views.isReady(key)) : [];
  return { letters, missing: missing.length };
}

function nodeCalled(name: string, below: Node | null): Node | undefined {
  if (!below?.active || below.name === name) return below?.active ? below : undefined;
  for (const child of below.children) {
    const found = nodeCalled(name, child);
    if (found) return found;
  }
  return undefined;
}

export function markFrames(): void {
  game.events.on('after-draw', () => {
    const cover = nodeCalled('ScreenTransition', game.scene);
    const sees = nodeCalled('BattleScreen', game.scene) && (cover?.opacity ?? 0) < 255;
    performance.mark(sees ? 'battle' : cover ? 'cover' : 'page');
  });
}
