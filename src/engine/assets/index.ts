// Sounds and skeletons come with the entries `audio` and `spine`.
export { Asset, AssetError, type AssetType } from './asset';
export { assets, frame } from './assets';
export { type AssetRequest, Bundle, type LoadGate, type Progress } from './bundle';
export type { BundleIndex, IndexEntries, PageEntry, PictureEntry } from './bundleIndex';
export { registerAsset, registerPrefab } from './codeAssets';
export { loadFonts } from './fonts';
export { uploadPictures } from './page';
export {
  AnimationClip,
  type ClipKey,
  type ClipTrack,
  FontAsset,
  JsonAsset,
  ShaderEffect,
} from './plainAssets';
export { instantiate, keptByTemplates, Prefab } from './prefab';
export { SpriteAtlas } from './spriteAtlas';
export { type Borders, SpriteFrame } from './spriteFrame';
export { Texture2D } from './texture2D';
