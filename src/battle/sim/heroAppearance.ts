/*
 * Names the hero's model and skeleton and builds one frozen look from them, with its arrays frozen
 * separately because Object.freeze is shallow.
 */
import type { CharacterAppearance } from './ports';

export const CHARACTER_MODEL_ID = 'juese001';
export const CHARACTER_SKELETON_KEY = 'spine/role/juese001/skeleton';

/** The hero without equipment. */
export const DEFAULT_CHARACTER_APPEARANCE: CharacterAppearance = Object.freeze({
  modelId: CHARACTER_MODEL_ID,
  skeletonKey: CHARACTER_SKELETON_KEY,
  key: `${CHARACTER_MODEL_ID}:default`,
  attachments: Object.freeze([]),
  hiddenSlots: Object.freeze([]),
});
