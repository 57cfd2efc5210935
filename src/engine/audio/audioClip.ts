import { Howl } from 'howler';
import { Asset } from '../assets/asset';
import { registerReader } from '../assets/readers';

/** A sound, decoded and ready to play. */
export class AudioClip extends Asset {
  static readonly kind = 'sound';

  readonly howl: Howl;

  constructor(howl: Howl) {
    super();
    this.howl = howl;
  }

  protected override release(): void {
    this.howl.unload();
  }
}

registerReader(
  AudioClip,
  'sound',
  (bundle, { files }) =>
    new Promise((resolve, reject) => {
      const howl: Howl = new Howl({
        src: files.map((file) => bundle.url(file)),
        onload: () => resolve(new AudioClip(howl)),
        onloaderror: (_, error) => {
          howl.unload();
          reject(new Error(String(error)));
        },
      });
    }),
);
