import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { checkBundleReferences } from './bundleReferences';
import { ZREventManager } from './eventManager';
import { HotUpdateService } from './hotUpdateService';
import { zrNativeBridge } from './nativeBridge';
import { restoreSearchPaths } from './searchPaths';
import type { NativeFiles } from './updateHost';

beforeEach(() => {
  silenceConsole();
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('calls listeners from the last to the first, each once for its owner', () => {
  const events = new ZREventManager();
  const calls: string[] = [];
  const owner = {};
  const listeners = ['a', 'b', 'c'].map((name) => () => void calls.push(name));
  for (const listener of listeners) events.on('event', listener, owner);
  events.onOnce('event', listeners[0]!, owner);
  events.onOnce('event', () => events.on('event', () => calls.push('late'), owner), owner);
  events.emit('event');
  expect(calls.join('')).toBe('cba');
  events.offTarget({});
  events.off('event', listeners[2], owner);
  events.emit('event');
  expect(calls.join('')).toBe('cbalateba');
  events.off('event');
  events.emit('event');
  expect(calls).toHaveLength(6);
});

it('answers every call into the native side', () => {
  const callStaticMethod = vi.fn((...args: string[]) => args[3]);
  vi.stubGlobal('nativeHost', { os: 'ios', callStaticMethod });
  expect(zrNativeBridge.syncCall({})).toEqual({ code: 100, msg: 'unsupported platform' });
  expect(callStaticMethod).not.toHaveBeenCalled();
  vi.stubGlobal('nativeHost', { os: 'android', callStaticMethod });
  expect(zrNativeBridge.syncCall({ code: 1 })).toEqual({ code: 1 });
  callStaticMethod.mockReturnValue('<html>');
  expect(zrNativeBridge.syncCall({})).toEqual({ code: 101, msg: 'parse json failed' });
  expect(() => zrNativeBridge.onNativeCallBack('event', '<html>')).toThrow();
});

it.each<[string, string[] | null, boolean]>([
  ['["/data/updates/files/","/app/"]', ['/data/updates/files/', '/app/'], true],
  ['[]', null, true],
  ['not JSON', null, true],
  ['["/data/updates/../other/","/app/"]', null, false],
  ['["/data/updates-old/","/app/"]', null, false],
  ['["/app/",5]', null, false],
  ['{}', null, false],
])('restores the search paths %s only when all are allowed', (stored, restored, isKept) => {
  const storage = new Map([['ZRHotUpdateSearchPaths', stored]]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key),
    removeItem: (key: string) => storage.delete(key),
  });
  const files = { writablePath: '/data/', searchPaths: ['/app/'] } as unknown as NativeFiles;
  restoreSearchPaths(files, '/data/updates/');
  expect(files.searchPaths).toEqual(restored ?? ['/app/']);
  expect(storage.size === 1).toBe(isKept);
});

it('finds the assets that bundles take from each other by place or by name', () => {
  const check = (redirect: unknown[]) =>
    checkBundleReferences((bundle) =>
      JSON.stringify(
        bundle === 'ui'
          ? { uuids: ['own', 'icon'], deps: ['audio', 'common'], redirect }
          : { uuids: bundle === 'common' ? ['icon', '12a'] : [], deps: [], redirect: [] },
      ),
    );
  check([1, 1, '1', 1, 'icon', 1, '12a', 1]);
  for (const broken of [[0, 1], ['icon', 0], ['icon', 2], ['icon'], ['', 1], [9, 1]]) {
    expect(() => check(broken), JSON.stringify(broken)).toThrow('Broken bundle reference: ui -> ');
  }
  expect(() => checkBundleReferences(() => '{}')).toThrow('Invalid bundle index: main');
});

it('lets browsers pass and refuses what it cannot do', async () => {
  const service = new HotUpdateService();
  await expect(service.checkAndUpdate()).rejects.toThrow('未初始化');
  expect(() => service.init({ packageUrl: '', storageDirectoryName: '../x' })).toThrow(
    'Invalid hot update cache directory',
  );
  service.init({ packageUrl: '' });
  expect(await service.checkAndUpdate()).toEqual({ needRestart: false });
  service.assertBundleReferences();
});
