/*
 * Redirects the game's cameras into one off-screen texture for a single frame, reads its pixels
 * and has the native host write them as a PNG. A missing host feature or an error during the
 * capture comes back as a failed result. Camera targets and node visibility are borrowed for that
 * time and put back in `finally`.
 */
import { getNativeHost, type NativeHost } from '../core/config/runtimePlatform';
import { sentenceOf } from '../core/sentenceOf';
import { type Camera, game, isValid, type Node, RenderTexture } from '../engine';
import { failure } from './failure';
import type { SdkResult } from './sdkTypes';

/** What the native app offers for pictures. */
interface PictureHost {
  files?: {
    /** Ends in "/". */
    readonly writablePath: string;
    exists(path: string): boolean;
    createDirectory(path: string): void;
  };
  /** Takes the red, green, blue and opacity of each pixel, the upper row first. */
  savePng?(pixels: Uint8Array, width: number, height: number, path: string): unknown;
}

interface ScreenshotResult extends SdkResult {
  filePath?: string;
}

const DIRECTORY = 'share/';

/** Saves what the cameras see in the next frame, without the given nodes. */
export async function captureScreenshot(hiddenNodes: readonly Node[] = []): Promise<ScreenshotResult> {
  const host = getNativeHost() as (NativeHost & PictureHost) | undefined;
  if (!host) return failure('share_native_only');
  const { files, savePng } = host;
  if (!files || !savePng) return failure('share_capture_unsupported');
  // A copy, so cameras added or removed during the wait do not change what is redirected and
  // restored.
  const cameras = [...game.cameras] as Camera[];
  if (cameras.length === 0) return failure('share_camera_missing');

  // Whole pixels and at least one: 750.8 becomes 750 and 0.4 becomes 1.
  const [width, height] = [game.screen.width, game.screen.height].map((side) =>
    Math.max(1, Math.floor(side)),
  );
  const picture = new RenderTexture(width!, height!);
  // Has to be recorded before the redirection below, or the former targets would be lost.
  const targets = cameras.map((camera) => [camera, camera.targetTexture] as const);
  const giveBack = () => {
    // A camera whose node was destroyed during the wait is skipped.
    for (const [camera, target] of targets) if (isValid(camera.node)) camera.targetTexture = target;
  };
  // Keeps each node's own state, so one that was already inactive stays inactive afterwards.
  const hidden = hiddenNodes.filter(isValid).map((node) => [node, node.active] as const);
  try {
    for (const [node] of hidden) node.active = false;
    for (const camera of cameras) camera.targetTexture = picture;
    // The texture is filled when a frame is drawn, so reading it any sooner would miss the
    // picture.
    await new Promise<void>((resolve) => game.events.on('after-draw', resolve, true));
    // Done before reading and saving, so the cameras draw to their own targets again while the
    // file is written. The call in `finally` covers an error before this point.
    giveBack();
    const pixels = picture.readPixels();
    if (!pixels) return failure('share_capture_pixels_failed');
    const directory = files.writablePath + DIRECTORY;
    if (!files.exists(directory)) files.createDirectory(directory);
    const filePath = `${directory}taptap_share_${Date.now()}.png`;
    // `savePng` was taken off the host above, so `call` gives it back its `this`.
    await savePng.call(host, turnRows(pixels, picture.width), picture.width, picture.height, filePath);
    return { success: true, filePath };
  } catch (error) {
    return { success: false, errMsg: sentenceOf(error, 'share_capture_save_failed') };
  } finally {
    giveBack();
    for (const [node, active] of hidden) if (isValid(node)) node.active = active;
    picture.destroy();
  }
}

/** The renderer counts rows from below, pictures from above. */
function turnRows(pixels: Uint8Array, width: number): Uint8Array {
  // Four bytes a pixel. With a width of 2 and three rows, `row` is 8 and the length 24: the row at
  // 0 goes to 16, the one at 8 stays, the one at 16 goes to 0.
  const row = 4 * width;
  const turned = new Uint8Array(pixels.length);
  for (let from = 0; from < pixels.length; from += row) {
    turned.set(pixels.subarray(from, from + row), pixels.length - row - from);
  }
  return turned;
}
