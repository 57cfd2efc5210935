import { Howl, Howler } from 'howler';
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

const formatOf = (file: string) => file.slice(file.lastIndexOf('.') + 1);

/** It comes as all files do: what a phone's line has lost is asked for again. */
registerReader(AudioClip, 'sound', async (bundle, { files }) => {
  const file = files.find((one) => Howler.codecs(formatOf(one))) ?? files[0]!;
  const url = URL.createObjectURL(await (await bundle.fetch(file)).blob());
  try {
    return await new Promise((resolve, reject) => {
      const howl: Howl = new Howl({
        src: url,
        format: formatOf(file),
        onload: () => resolve(new AudioClip(howl)),
        onloaderror: (_, error) => {
          howl.unload();
          reject(new Error(String(error)));
        },
      });
    });
  } finally {
    URL.revokeObjectURL(url);
  }
});
