import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SdkPlatform } from '../../core/config/runtimePlatform';
import { LoggerService } from '../../core/logger';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { Camera, isValid } from '../../engine';
import { assets, loadFonts } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { SdkService } from '../../platform/sdkService';
import type { SdkShareOptions } from '../../platform/sdkTypes';
import { TapTapShareEntry, TapTapShareService } from '../../platform/tapTapShare';
import { colorField } from '../../ui/kit';
import type { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { CustomViewLoadingUI } from '../../ui/views/viewLoading';
import { ViewService } from '../../ui/views/viewService';
import './shareTipPrefab';

const words = { titleKey: 'share_progress_title', contentKey: 'share_progress_content' } as const;
const config = {
  common: { hashtagIds: ' 1 ', groupLabelId: '2', failUrl: 'HTTPS://game.example/' },
  entries: { progress: words, battle: words },
};
const share = vi.fn(async (_options: SdkShareOptions) => ({ success: true }));
let saved: { pixels: Uint8Array; width: number; height: number; path: string }[];
let test: TestGame;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  share.mockClear();
  saved = [];
  const files = { writablePath: '/data/', exists: () => true, createDirectory: () => {} };
  const savePng = (pixels: Uint8Array, width: number, height: number, path: string) =>
    saved.push({ pixels, width, height, path });
  vi.stubGlobal('nativeHost', { os: 'android', files, savePng });
  test = await TestGame.start();
  await loadFonts(await assets.loadBundle('resources'));
  const scope = beginApplicationScope();
  scope.register(new LoggerService());
  scope.register(new ViewService({ ViewLoadingUIClass: CustomViewLoadingUI }));
  scope.register(new TapTapShareService(config));
  const adapter = { platform: SdkPlatform.TapTap, share };
  scope.register(new SdkService({ appId: 'app', shareTitle: '守灯骑士', adapter }));
});
afterEach(() => {
  Context.beginSceneScope();
  test.end();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function open(): Promise<ViewBase> {
  let view: ViewBase | undefined;
  const param = { shareEntry: TapTapShareEntry.Progress };
  void Context.getService(ViewService)!
    .openUI(ViewKeys.ShareTipView, param)
    .then((opened) => {
      view = opened as ViewBase;
    });
  await test.until(() => !!view);
  test.frame(0.1, 10);
  return view!;
}

it('shares a picture of the game without the prompt and its dim ground', async () => {
  const camera = test.canvas.addComponent(Camera);
  const upper = test.canvas.addChild(colorField('#00ff00', { width: 720, height: 801, y: 400.5 }));
  const lower = test.canvas.addChild(colorField('#ff0000', { width: 720, height: 801, y: -400.5 }));
  for (const ground of [upper, lower]) ground.siblingIndex = 0;
  const view = await open();
  test.tap(view.node.find('Panel/Share')!);
  await test.until(() => !isValid(view.node));
  const [{ pixels, width, height, path }] = saved as [(typeof saved)[0]];
  expect([width, height, path]).toEqual([
    720,
    1602,
    expect.stringMatching(/^\/data\/share\/taptap_share_\d+\.png$/),
  ]);
  const colorAt = (x: number, y: number) => [...pixels.slice(4 * (y * width + x), 4 * (y * width + x) + 3)];
  expect([colorAt(360, 700), colorAt(360, 900)]).toEqual([
    [0, 255, 0],
    [255, 0, 0],
  ]);
  expect(camera.targetTexture).toBeNull();
  expect(share).toHaveBeenCalledWith({
    title: '我的地牢冒险',
    content: '#守灯骑士 一路击退怪物不断深入，你能挑战到第几关？',
    hashtagIds: '1',
    groupLabelId: '2',
    failUrl: 'HTTPS://game.example/',
    imagePath: path,
  });
});

it('shows everything again when no picture could be saved, and says why', async () => {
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
  expect(await shareNow()).toMatchObject({ errMsg: '当前场景未找到可用于截屏的 Camera' });
  const camera = test.canvas.addComponent(Camera);
  const sharing = shareNow();
  expect([hidden.active, !!camera.targetTexture]).toEqual([false, true]);
  expect(await shareNow()).toMatchObject({ errMsg: '分享正在进行中，请稍后再试' });
  test.frame();
  expect(await sharing).toEqual({ success: false, errMsg: 'disk full' });
  expect([hidden.active, camera.targetTexture]).toEqual([true, null]);
  vi.unstubAllGlobals();
  expect(await shareNow()).toMatchObject({ errMsg: '当前平台不是原生环境，无法保存 TapTap 分享截图' });
});
