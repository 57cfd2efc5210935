import { Rectangle, Texture } from 'pixi.js';
import type { Asset, AssetType } from './asset';
import type { Bundle } from './bundle';
import type { IndexEntries } from './bundleIndex';
import { FontAsset, JsonAsset } from './plainAssets';
import { SpriteAtlas } from './spriteAtlas';
import { SpriteFrame } from './spriteFrame';
import { Texture2D } from './texture2D';

/** Makes an asset from its entry in the bundle's index. */
interface Reader<K extends keyof IndexEntries = keyof IndexEntries> {
  readonly from: K;
  read(bundle: Bundle, entry: IndexEntries[K], path: string): Asset | Promise<Asset>;
}

const readers = new Map<string, Reader>();

/** Teaches bundles a type of asset that comes from files. */
export function registerReader<T extends Asset, K extends keyof IndexEntries>(
  type: AssetType<T>,
  from: K,
  read: (bundle: Bundle, entry: IndexEntries[K], path: string) => T | Promise<T>,
): void {
  readers.set(type.kind, { from, read } as unknown as Reader);
}

export function readerOf(type: AssetType<Asset>): Reader | undefined {
  return readers.get(type.kind);
}

/** The texture of one picture, in design units, whether its pixels are there or not. */
function pictureTexture(bundle: Bundle, { page, frame }: IndexEntries['picture']): Texture {
  const { source, scale } = bundle.page(page);
  const [x, y, width, height] = frame.map((pixels) => pixels / scale) as [number, number, number, number];
  return new Texture({ source, frame: new Rectangle(x, y, width, height) });
}

/** A frame at once; its pixels may still be on the way. */
export function makeFrame(bundle: Bundle, entry: IndexEntries['picture']): SpriteFrame {
  const [top, right, bottom, left] = entry.border ?? [];
  const borders = top === undefined ? null : { top, right: right!, bottom: bottom!, left: left! };
  return SpriteFrame.onPage(bundle.page(entry.page), pictureTexture(bundle, entry), borders);
}

registerReader(SpriteFrame, 'picture', (bundle, entry, path) =>
  bundle.page(entry.page).loadFor(() => bundle.frame(path)),
);

registerReader(Texture2D, 'picture', (bundle, entry) => {
  const page = bundle.page(entry.page);
  return page.loadFor(() => new Texture2D(pictureTexture(bundle, entry), '', page));
});

registerReader(SpriteAtlas, 'atlas', async (bundle, entry) => {
  const frames = await Promise.all(entry.pictures.map((path) => bundle.load(path, SpriteFrame)));
  return new SpriteAtlas(frames);
});

registerReader(
  JsonAsset,
  'json',
  async (bundle, entry) => new JsonAsset(await (await bundle.fetch(entry.file)).json()),
);

registerReader(FontAsset, 'font', async (bundle, { family, weight, faces, onDemand }) => {
  await Promise.all(
    faces.map(async ({ file, range }) => {
      const options: FontFaceDescriptors = { weight: String(weight), ...(range && { unicodeRange: range }) };
      // Letters that come late are written in the system's font until then, not left out.
      if (onDemand) options.display = 'swap';
      const face = new FontFace(family, `url(${bundle.url(file)})`, options);
      // Known to the page before it loads, so that texts hear when it is there.
      document.fonts.add(face);
      if (onDemand) return;
      await face.load().catch((error) => {
        document.fonts.delete(face);
        throw error;
      });
    }),
  );
  return new FontAsset(family, weight);
});
