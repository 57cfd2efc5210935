export { importSkeleton } from './importer';
export { type Attachment, Skeleton, type Slot, type TrackEntry } from './skeleton';
export { type AnimationInfo, SkeletonData, type SkeletonParts } from './skeletonData';
export type * from './spineJson';
