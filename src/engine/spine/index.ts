export type { TrackEntry } from './playback';
export { Skeleton } from './skeleton';
export { type AnimationInfo, SkeletonData, type SkeletonParts } from './skeletonData';
export type * from './spineJson';
