/*
 * Checks the update address, the single fetch of the notice with its two ways of being shown, and
 * the dropping of a late answer. The service finds its gateway through the application scope, so a
 * faked one is registered there before the fetch.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { beginApplicationScope } from '../core/serviceContainer';
import { ClientApiService } from '../net/gateway/clientApiService';
import type { GatewayNotice } from '../net/gateway/gatewayTypes';
import { SeletServerModel } from './login/seletServerModel';
import { SessionResetCoordinator } from './session/sessionReset';
import { StartupService } from './startupService';

const start = (hotUpdatePackageUrl = 'https://cdn.test/') =>
  new StartupService({ hotUpdatePackageUrl, hotUpdateCacheDirectory: 'cache' });

/**
 * Gives back the spy on the fetch, so that a test can count the calls.
 */
function answerWith(notice: GatewayNotice | null) {
  const appIds = { develop: 'dev', tapTap: 'tap', douyinMiniGame: 'tt', weChatMiniGame: 'wx' };
  const gateway = new ClientApiService({ salt: 'salt', devUrl: 'http://gateway.test', appIds });
  const fetch = vi.spyOn(gateway, 'preloadStartupData').mockResolvedValue();
  vi.spyOn(gateway, 'notice', 'get').mockReturnValue(notice);
  beginApplicationScope().register(gateway);
  return fetch;
}

afterEach(() => {
  SeletServerModel.applyGatewayServerList([]);
  beginApplicationScope();
  vi.restoreAllMocks();
});

test('updates come over a safe line only', () => {
  // Blanks are trimmed and the scheme may be in capitals, but the address keeps its own spelling.
  expect(start(' HTTPS://cdn.test/pack ').hotUpdatePackageUrl).toBe('HTTPS://cdn.test/pack');
  expect(() => start('http://cdn.test/pack')).toThrow('热更新包地址必须使用 HTTPS');
});

test('the notice is fetched once and shown while the wanted server is open', async () => {
  const fetch = answerWith({ title: ' ', content: ' 新关卡 ' });
  const startup = start();
  await Promise.all([startup.preloadStartupData(), startup.preloadStartupData()]);
  expect(fetch).toHaveBeenCalledOnce();
  // With no server listed the maintenance path answers, which trims the content; the blank title
  // falls back to the common one.
  expect(startup.getStartupAnnouncement()).toEqual({ title: '公告', content: '新关卡' });
  SeletServerModel.applyGatewayServerList([{ id: 1, name: '长明灯', ws_url: 'ws://one.test', cli_state: 2 }]);
  // The listed server counts as open, so the content now keeps its blanks.
  expect(startup.getStartupAnnouncement()).toEqual({ title: '公告', content: ' 新关卡 ' });
});

test('a notice that comes after its session ended is dropped', async () => {
  answerWith({ title: '旧', content: '旧' });
  vi.spyOn(console, 'info').mockReturnValue();
  const startup = start();
  const fetching = startup.preloadStartupData();
  // The fetch is still waiting at this point, so its answer arrives in a later epoch.
  SessionResetCoordinator.reset('test');
  await fetching;
  expect(startup.notice).toBeNull();
});
