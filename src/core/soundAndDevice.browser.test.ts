/*
 * Checks in a running test game that music, effects and device features follow both the calls made
 * and the player's settings. Each test gets a new game and a new scope with a settings service,
 * whose values the tests change directly. The sound tests hold loading assets at a gate and
 * release them by path, which makes the order of arrival a matter of choice. The device tests put
 * their own wake lock and wx host on the global objects.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '../base/settle';
import { game } from '../engine';
import { assets, Bundle, registerAsset } from '../engine/assets';
import { AudioClip, AudioSource } from '../engine/audio';
import { TestGame } from '../engine/testing/testGame';
import { AudioService } from './audioService';
import { DeviceService } from './deviceService';
import { GamePrefService } from './gamePref';
import { beginApplicationScope, Context } from './serviceContainer';

let test: TestGame;
let settings: GamePrefService['gamePrefModel'];

beforeEach(async () => {
  // Comes before the settings service is made, so that nothing stored by an earlier test can reach
  // it.
  localStorage.clear();
  test = await TestGame.start(90, 200);
  settings = beginApplicationScope().register(new GamePrefService()).gamePrefModel;
});

afterEach(() => {
  Context.beginSceneScope();
  // The gate belongs to the class and would otherwise hold up loads in later tests.
  Bundle.gate = null;
  vi.restoreAllMocks();
  test.end();
});

describe('sound', () => {
  let audio: AudioService;
  // For each path the function that lets its held load go on.
  const arrive = new Map<string, () => void>();
  // Looked up at each call, because every test starts another game.
  const played = () => game.scene!.children[0]!.child('AudioService')!.components[0] as AudioSource;
  let clips: Record<string, AudioClip>;

  beforeAll(async () => {
    const bundle = await assets.loadBundle('audio');
    const clip = await bundle.load('SFX/button', AudioClip);
    clips = {
      'BGM/day': new AudioClip(clip.howl),
      'BGM/night': new AudioClip(clip.howl),
      'SFX/ui/click': clip,
    };
    for (const [path, one] of Object.entries(clips)) registerAsset('tunes', path, AudioClip, () => one);
  });

  beforeEach(() => {
    assets.addBundle('tunes');
    Bundle.gate = ({ path }) => new Promise((resolve) => arrive.set(path, resolve));
    audio = new AudioService({ bundleName: 'tunes', pathPrefix: '' });
    Context.getContainer().register(audio);
  });

  it('plays the music that was asked for last, whichever arrives first', async () => {
    const day = audio.playBgm('day');
    const night = audio.playBgm('night');
    // Both loads must have reached the gate, otherwise there is no function to release them with.
    await settle();
    arrive.get('BGM/night')!();
    await night;
    // The older request arrives last and must not take the place of the newer tune.
    arrive.get('BGM/day')!();
    await day;
    expect([played().playing, played().clip]).toEqual([true, clips['BGM/night']]);
  });

  it.each([
    ['a stop', () => audio.stopBgm()],
    ['a switch-off', () => audio.setBgmEnable(false)],
    [
      'a changed setting',
      () => {
        settings.isBgmOn = false;
      },
    ],
    ['the end of the session', () => audio.dispose()],
  ])('does not start music after %s', async (_name, end) => {
    // Fetched beforehand, since one of the cases disposes the service.
    const source = played();
    const day = audio.playBgm('day');
    await settle();
    end();
    arrive.get('BGM/day')!();
    await day;
    expect(source.playing).toBe(false);
  });

  it('remembers music that was asked for while it was off', async () => {
    settings.isBgmOn = false;
    // This ends although nobody opens the gate: music that is off is remembered, not waited for.
    await audio.playBgm('day');
    settings.isBgmOn = true;
    audio.setBgmEnable(true);
    await settle();
    // Switching on has asked for the tune by itself; without that, no load would be waiting here.
    arrive.get('BGM/day')!();
    await settle();
    expect(played().playing).toBe(true);
  });

  it('plays effects as loud as both sides want, and says what is missing', async () => {
    const shot = vi.spyOn(AudioSource.prototype, 'playOneShot').mockImplementation(() => {});
    settings.sfxVolume = 0.8;
    Bundle.gate = null;
    // Backslashes, a leading separator and an extension in capitals still lead to SFX/ui/click.
    // The volume is the setting times the request: 0.8 × 0.5 = 0.4.
    await audio.playOneShot('\\ui\\click.MP3', 0.5);
    expect(shot).toHaveBeenCalledWith(clips['SFX/ui/click'], 0.4);
    const missing = '[AudioService] 加载音频失败: bundleName=tunes, audioClipPath=SFX/gong';
    await expect(audio.playOneShot('gong')).rejects.toThrow(missing);
  });
});

describe('the device', () => {
  afterEach(() => {
    // Takes away only the test's own property, so that a wakeLock inherited from the browser's
    // prototype shows through again.
    Reflect.deleteProperty(navigator, 'wakeLock');
    Reflect.deleteProperty(globalThis, 'wx');
  });

  it('stays awake while the game is in front', async () => {
    const grants: ((lock: object) => void)[] = [];
    // Requests stay open until the test grants them, so that hiding and showing can fall in
    // between.
    const request = vi.fn(() => new Promise((resolve) => grants.push(resolve)));
    Object.defineProperty(navigator, 'wakeLock', { configurable: true, value: { request } });
    const lock = () => Object.assign(new EventTarget(), { release: vi.fn(async () => {}) });
    const device = new DeviceService();
    game.events.emit('hide');
    const [late, second] = [lock(), lock()];
    game.events.emit('show');
    // The first request is still open, so coming back to the front must not send a second one.
    expect(request).toHaveBeenCalledOnce();
    // This lock was requested before the game was hidden: it is released on arrival, and a new one
    // is requested.
    grants[0]!(late);
    await settle();
    expect(late.release).toHaveBeenCalledOnce();
    expect(request).toHaveBeenCalledTimes(2);
    grants[1]!(second);
    await settle();
    expect(second.release).not.toHaveBeenCalled();
    device.dispose();
    device.dispose();
    expect(second.release).toHaveBeenCalledOnce();
  });

  it('shakes only for players who want it', () => {
    const host = { vibrateShort: vi.fn(), setKeepScreenOn: vi.fn() };
    Object.defineProperty(globalThis, 'wx', { configurable: true, value: host });
    const device = new DeviceService();
    device.vibrateShort();
    settings.isVibrateOn = true;
    device.vibrateShort();
    // The host offers no vibrateLong. The call must neither fail nor fall back to the short one.
    device.vibrateLong();
    expect(host.vibrateShort).toHaveBeenCalledOnce();
    device.dispose();
    expect(host.setKeepScreenOn.mock.calls.map(([options]) => options.keepScreenOn)).toEqual([true, false]);
  });
});
