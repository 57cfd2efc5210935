import { Howler } from 'howler';
import { clamp } from '../../base/clamp';
import { listenTo } from '../../base/listenTo';
import { Component } from '../core/component';
import { game } from '../core/game';
import type { AudioClip } from './audioClip';

let playing = 0;

/** Sounds that play or wait for the first tap. Tests compare it to find leaks. */
export function playingSounds(): number {
  return playing;
}

// All sounds pause while the player is elsewhere. Without the Web Audio interface there is no context to hold.
game.events.on('hide', () => void Howler.ctx?.suspend());
game.events.on('show', wake);
// After a return or a phone call, a phone may refuse to go on until it is touched. Some tests have no page.
if (typeof document !== 'undefined') listenTo(document, 'touchend', wake);

function wake(): void {
  if (Howler.ctx && Howler.ctx.state !== 'running') Howler.ctx.resume().catch(() => {});
}

/** One sound of a clip from its start to its end. */
class Voice {
  readonly #clip: AudioClip;
  readonly #id: number;
  #over = false;

  constructor(clip: AudioClip, volume: number, loop: boolean, onEnd: () => void) {
    const { howl } = clip;
    this.#clip = clip;
    // A new sound takes its volume from here. Told after `play`, it would be at full volume for a moment.
    Object.assign(howl, { _volume: volume });
    this.#id = howl.play();
    howl.loop(loop, this.#id);
    playing++;
    howl.once(
      'end',
      () => {
        if (loop) return;
        this.#end();
        onEnd();
      },
      this.#id,
    );
  }

  get isOver(): boolean {
    return this.#over;
  }

  set volume(value: number) {
    this.#clip.howl.volume(value, this.#id);
  }

  stop(): void {
    if (this.#over) return;
    this.#end();
    this.#clip.howl.stop(this.#id);
  }

  #end(): void {
    if (this.#over) return;
    this.#over = true;
    playing--;
    this.#clip.howl.off('end', undefined, this.#id);
  }
}

/**
 * Plays one clip that can be looped and stopped, and any number of short ones over each other. While it is
 * disabled it is silent and does not start anything. What is asked for before the page's first tap starts with it.
 */
export class AudioSource extends Component {
  clip: AudioClip | null = null;
  loop = false;

  #volume = 1;
  #voice: Voice | null = null;
  #shots = new Set<Voice>();

  /** 0 to 1, of the clip alone: one-shots bring their own. */
  get volume(): number {
    return this.#volume;
  }

  set volume(value: number) {
    this.#volume = clamp(value, 0, 1);
    if (this.#voice) this.#voice.volume = this.#volume;
  }

  get playing(): boolean {
    return this.#voice !== null && !this.#voice.isOver;
  }

  /** Starts the clip from its beginning. */
  play(): void {
    this.stop();
    if (!this.clip || !this.enabled || !this.isValid) return;
    this.#voice = new Voice(this.clip, this.#volume, this.loop, () => {
      this.#voice = null;
    });
  }

  stop(): void {
    this.#voice?.stop();
    this.#voice = null;
  }

  /** Plays a clip once, over whatever else is playing. */
  playOneShot(clip: AudioClip, volumeScale = 1): void {
    if (!this.enabled || !this.isValid) return;
    const shot: Voice = new Voice(clip, clamp(volumeScale, 0, 1), false, () => {
      this.#shots.delete(shot);
    });
    this.#shots.add(shot);
  }

  override onDisable(): void {
    this.stop();
    for (const shot of this.#shots) shot.stop();
    this.#shots.clear();
  }

  override onDestroy(): void {
    this.onDisable();
  }
}
