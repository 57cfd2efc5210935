/*
 * Runs the registration of the application services in a started test game and checks the scope
 * that they fill. A relogin must bring new services, a late failure of the platform must still
 * reach the log, and a refused configuration must stop the sequence. The cleanup ends the scope
 * before the game, then demands that no event subscription is left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../base/settle';
import { createAppConfig } from '../core/config/appConfig';
import { EnvironmentService } from '../core/config/environment';
import { SdkPlatform } from '../core/config/runtimePlatform';
import { EventTrigger } from '../core/events';
import { beginApplicationScope, Context } from '../core/serviceContainer';
import { LocalizationService } from '../core/text/localization';
import { game, Node } from '../engine';
import { assets } from '../engine/assets';
import { Canvas, Scene } from '../engine/core/scene';
import { TestGame } from '../engine/testing/testGame';
import { SdkService } from '../platform/sdkService';
import { PlayerPrefService } from '../player/playerPref';
import { ViewService } from '../ui/views/viewService';
import { ViewType } from '../ui/views/viewTypes';
import { registerApplicationServices } from './compose';

let test: TestGame;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  test = await TestGame.start();
  // As at a launch: the screens count on its pictures.
  await assets.loadBundle('resources');
});
afterEach(() => {
  // Comes first, since the check of the subscriptions below counts on the services having ended.
  Context.beginSceneScope();
  test.end();
  expect(Reflect.get(EventTrigger, '_subscriptions')).toEqual(new Map());
  vi.restoreAllMocks();
});

/** What a relogin does: the launch scene anew, and in it the next scope. */
async function relogin(): Promise<void> {
  const scene = new Scene('game');
  scene.addChild(new Node('Canvas')).addComponent(Canvas);
  game.runScene(scene);
  registerApplicationServices(beginApplicationScope());
  // The overlay loads its finished layout by itself, in place of a drawn one that ends with the next frame.
  const layer = Context.getService(ViewService)!.getLayerNode(ViewType.RECONNECT);
  await test.until(() => !!layer.find('ReConnectViewUI/ReConnect'));
  test.frame();
}

it('fills a scope, and leaves nothing of it behind after the next one', async () => {
  registerApplicationServices(beginApplicationScope());
  const views = Context.getService(ViewService)!;
  const player = Context.getService(PlayerPrefService)!;
  expect(views.getLayerNode(ViewType.RECONNECT).child('ReConnectViewUI')).toBeTruthy();
  expect(Context.getService(EnvironmentService)!.isDevelop).toBe(true);
  // Any level but 1 would do: the 1 expected after the relogin then proves a new model.
  player.updateLv(9);

  await relogin();
  expect(Context.getService(PlayerPrefService)!.playerModel.lv).toBe(1);
  expect(Context.getService(ViewService)).not.toBe(views);
});

it('says in the log that the platform failed, also when the session has ended by then', async () => {
  // A promise runs its executor at once, so `fail` is the real reject before the services are
  // registered.
  let fail = (_error: Error) => {};
  vi.spyOn(SdkService.prototype, 'init').mockReturnValue(new Promise((_, reject) => (fail = reject)));
  registerApplicationServices(beginApplicationScope());
  // The scope ends while the platform is still starting, so a logger looked up only after the
  // failure would come too late.
  Context.beginSceneScope();
  fail(new Error('too late'));
  await settle();
  expect(vi.mocked(console.warn).mock.lastCall?.join(' ')).toContain('SdkService init failed');
});

it('ends at the service that refuses its configuration, without the later ones', () => {
  // The salt is one space, so this also shows that a blank one counts as not set.
  const unsalted = createAppConfig(SdkPlatform.Android, { developmentSalt: 'dev', productionSalt: ' ' });
  expect(() => registerApplicationServices(beginApplicationScope(), unsalted)).toThrow('网关签名盐未配置');
  // LocalizationService stands just above the refusing step and can be found; the overlay comes
  // after it, so its layer stays empty.
  expect(Context.getService(LocalizationService)).not.toBeNull();
  const views = Context.getService(ViewService)!;
  expect(views.getLayerNode(ViewType.RECONNECT).children).toEqual([]);
});
