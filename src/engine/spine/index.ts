export type { TrackEntry } from './playback';
export { Skeleton } from './skeleton';
export { SkeletonData } from './skeletonData';
export type * from './spineJson';
