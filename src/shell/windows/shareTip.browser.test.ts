/*
 * Runs the share prompt and the share service in a test game with a fake native host and a fake
 * SDK adapter. Before each test the prompt is opened, then the SDK service is registered and the
 * host put in place, so that saving and sharing work. The first test goes from the tap on the
 * button to the saved pixels and the arguments of the share call. The second calls the service
 * directly and walks through the ways it can refuse or fail.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { AppConfig } from '../../core/config/appConfig';
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { Context } from '../../core/serviceContainer';
import { Camera, isValid } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { SdkService } from '../../platform/sdkService';
import type { SdkShareOptions } from '../../platform/sdkTypes';
import { TapTapShareEntry, TapTapShareService } from '../../platform/tapTapShare';
import { colorField } from '../../ui/kit';
import { ViewState } from '../../ui/views/viewTypes';

const share = vi.fn(async (_options: SdkShareOptions) => ({ success: true }));
let saved: { pixels: Uint8Array; width: number; height: number; path: string }[];
let test: TestGame;
let session: Awaited<ReturnType<typeof openScreen>>;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  // The mock is made once for both tests, so calls from an earlier one have to go.
  share.mockClear();
  saved = [];
  test = await TestGame.start();
  session = await openScreen('ShareTipView', { param: { shareEntry: TapTapShareEntry.Progress } });
  const adapter = { platform: SdkPlatform.TapTap, share };
  session.services.register(new SdkService({ appId: 'app', shareTitle: '守灯骑士', adapter }));
  const files = { writablePath: '/data/', exists: () => true, createDirectory: () => {} };
  // Keeps what would be written, so that a test can look at the pixels.
  const savePng = (pixels: Uint8Array, width: number, height: number, path: string) =>
    saved.push({ pixels, width, height, path });
  vi.stubGlobal('nativeHost', { os: 'android', files, savePng });
});
afterEach(() => {
  vi.unstubAllGlobals();
  session.end();
  test.end();
  vi.restoreAllMocks();
});

it('shares a picture of the game without the prompt and its dim ground', async () => {
  const camera = test.canvas.addComponent(Camera);
  const upper = test.canvas.addChild(colorField('#00ff00', { width: 720, height: 801, y: 400.5 }));
  const lower = test.canvas.addChild(colorField('#ff0000', { width: 720, height: 801, y: -400.5 }));
  // First among the siblings, hence behind the prompt.
  for (const ground of [upper, lower]) ground.siblingIndex = 0;
  const { view } = session;
  await test.until(() => view.state === ViewState.READY);
  test.tap(view.node.find('Panel/Share')!);
  // The prompt goes away at the end of the sharing; by then the picture has been saved.
  await test.until(() => !isValid(view.node));
  const [{ pixels, width, height, path }] = saved as [(typeof saved)[0]];
  expect([width, height, path]).toEqual([
    720,
    1602,
    expect.stringMatching(/^\/data\/share\/taptap_share_\d+\.png$/),
  ]);
  // Four bytes a pixel, of which the first three are compared. Rows count from the top: 700 lies
  // in the green upper half, 900 in the red lower one. Both are rows that the prompt covers, 620
  // high in the middle of 1602 and so from 491 to 1111; its colours would turn up here if it were
  // in the picture.
  const colorAt = (x: number, y: number) => [...pixels.slice(4 * (y * width + x), 4 * (y * width + x) + 3)];
  expect([colorAt(360, 700), colorAt(360, 900)]).toEqual([
    [0, 255, 0],
    [255, 0, 0],
  ]);
  // The camera draws to the screen again.
  expect(camera.targetTexture).toBeNull();
  expect(share).toHaveBeenCalledWith({
    ...AppConfig.sdk.tapTapShare.common,
    title: '我的地牢冒险',
    content: '#守灯骑士 一路击退怪物不断深入，你能挑战到第几关？',
    imagePath: path,
  });
});

it('shows everything again when no picture could be saved, and says why', async () => {
  // Replaces the host of the set-up with one whose savePng rejects.
  vi.stubGlobal('nativeHost', {
    os: 'android',
    files: { writablePath: '/data/', exists: () => false, createDirectory: () => {} },
    savePng: () => Promise.reject(new Error('disk full')),
  });
  const hidden = test.canvas.addChild(colorField('#ffffff', { width: 10, height: 10 }));
  const shareNow = () => {
    const request = { entry: TapTapShareEntry.Battle, hiddenNodes: [hidden] };
    return Context.getService(TapTapShareService)!.shareGameWithScreenshot(request);
  };
  // This test has not added a camera yet, and the result says so.
  expect(await shareNow()).toMatchObject({ errMsg: '当前场景未找到可用于截屏的 Camera' });
  const camera = test.canvas.addComponent(Camera);
  // Not awaited: until the next frame the capture is under way, with the node hidden and the
  // camera drawing into a texture.
  const sharing = shareNow();
  expect([hidden.active, !!camera.targetTexture]).toEqual([false, true]);
  // A second request is turned away, while the first goes on to its own result.
  expect(await shareNow()).toMatchObject({ errMsg: '分享正在进行中，请稍后再试' });
  test.frame();
  expect(await sharing).toEqual({ success: false, errMsg: '保存分享截图失败' });
  // After a failure, too, the node is shown and the camera released.
  expect([hidden.active, camera.targetTexture]).toEqual([true, null]);
  // Takes the fake host away, which leads to the refusal outside a native platform.
  vi.unstubAllGlobals();
  expect(await shareNow()).toMatchObject({ errMsg: '当前平台不是原生环境，无法保存 TapTap 分享截图' });
});
