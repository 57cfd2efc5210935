// Sounds and skeletons come with the entries `audio` and `spine`.
export { Asset, type AssetType, keepAtHand } from './asset';
export { assets, frame } from './assets';
export { Bundle } from './bundle';
export { registerAsset, registerPrefab } from './codeAssets';
export { loadFonts } from './fonts';
export { uploadPictures } from './page';
export { AnimationClip, FontAsset, JsonAsset, ShaderEffect } from './plainAssets';
export { Prefab } from './prefab';
export { SpriteAtlas } from './spriteAtlas';
export { SpriteFrame } from './spriteFrame';
export { Texture2D } from './texture2D';
