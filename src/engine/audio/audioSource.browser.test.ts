import { Howler } from 'howler';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { assets } from '../assets/assets';
import { game as engine } from '../core/game';
import { Node } from '../core/node';
import { TestGame } from '../testing/testGame';
import { AudioClip } from './audioClip';
import { AudioSource, playingSounds } from './audioSource';

it('plays music and short sounds, and is silent when it is off', async () => {
  const game = await TestGame.start();
  const bundle = await assets.loadBundle('audio');
  // The line loses the first request. What the audio context does not play would go on when the player has left.
  const asked = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const music = await bundle.load('BGM/BGM', AudioClip);
  expect(asked).toHaveBeenCalledTimes(2);
  const tap = await bundle.load('SFX/button', AudioClip);
  expect(music.howl.duration()).toBeCloseTo(80, 0);
  await expect(bundle.load('SFX/nothing', AudioClip)).rejects.toThrow('SFX/nothing');

  const node = game.canvas.addChild(new Node('Audio'));
  const source = node.addComponent(AudioSource, { clip: music, loop: true, volume: 0.5 });
  const shots = node.addComponent(AudioSource);
  const changed = vi.spyOn(AudioParam.prototype, 'setValueAtTime');
  source.play();
  shots.playOneShot(tap, 0.4);
  shots.playOneShot(tap, 0.8);
  // Before the first tap the sounds wait; they count as playing all the same.
  expect([source.playing, playingSounds()]).toEqual([true, 3]);
  source.play();
  expect(playingSounds()).toBe(3);

  source.enabled = false;
  source.play();
  expect([source.playing, playingSounds()]).toEqual([false, 2]);
  source.enabled = true;
  expect(source.playing).toBe(false);
  source.play();
  await userEvent.click(document.body);
  await expect.poll(playingSounds).toBe(1);
  // None was louder in its first moment. Speeds, unlike volumes, are k-rate.
  const { calls, contexts } = changed.mock;
  const volumes = calls
    .filter((_, i) => (contexts[i] as AudioParam).automationRate === 'a-rate')
    .map(([value]) => value);
  expect(new Set(volumes)).toEqual(new Set([0.4, 0.5, 0.8]));
  engine.events.emit('hide');
  await expect.poll(() => Howler.ctx.state).toBe('suspended');
  // Some phones refuse to go on until they are touched.
  vi.spyOn(Howler.ctx, 'resume').mockRejectedValueOnce(new Error('Not yet'));
  engine.events.emit('show');
  expect(Howler.ctx.state).toBe('suspended');
  document.body.dispatchEvent(new Event('touchend', { bubbles: true }));
  await expect.poll(() => Howler.ctx.state).toBe('running');

  node.destroy();
  game.frame();
  expect(playingSounds()).toBe(0);
  game.end();
});
