/*
 * Checks one action timeline and throws at the first rule it breaks. The name and duration are
 * tested first, because hit times and clips are then measured against that duration. A landing
 * action goes through the same checks by recursion.
 */
import { isFilledText } from '../../base/checks';
import type { ActionTimeline } from './definition';
import { fail, requireInteger } from './validationRules';

export function validateTimeline(timeline: ActionTimeline, path: string, isLanding = false): void {
  if (!isFilledText(timeline?.animation)) fail(`${path}.animation is required`);
  requireInteger(timeline.durationMs, `${path}.durationMs`, 1);
  if (timeline.hitTimesMs !== undefined) validateHitTimes(timeline.hitTimesMs, timeline.durationMs, path);
  if (timeline.clips !== undefined) validateClips(timeline.clips, timeline.durationMs, path);
  if (timeline.landingAction !== undefined) {
    // The recursive call sets isLanding, so the nesting ends after one level.
    if (isLanding) fail(`${path}.landingAction cannot be nested`);
    validateTimeline(timeline.landingAction, `${path}.landingAction`, true);
  }
}

function validateHitTimes(hitTimes: readonly number[], durationMs: number, path: string): void {
  if (!Array.isArray(hitTimes) || hitTimes.length === 0) fail(`${path}.hitTimesMs must not be empty`);
  // Below any valid time, so a first hit at 0 passes. A hit exactly at durationMs passes too;
  // equal times fail.
  let previous = -1;
  hitTimes.forEach((time, index) => {
    requireInteger(time, `${path}.hitTimesMs[${index}]`);
    if (time > durationMs || time <= previous) fail(`${path}.hitTimesMs must increase within the animation`);
    previous = time;
  });
}

function validateClips(clips: NonNullable<ActionTimeline['clips']>, durationMs: number, path: string): void {
  if (!Array.isArray(clips) || clips.length === 0) fail(`${path}.clips must not be empty`);
  // End of the clips so far. With durationMs 500, clips of 200 and 300 must start at 0 and 200.
  let start = 0;
  for (const clip of clips) {
    if (!isFilledText(clip?.animation) || clip.startMs !== start) fail(`${path}.clips must be contiguous`);
    requireInteger(clip.durationMs, `${path}.clip.durationMs`, 1);
    start += clip.durationMs;
  }
  if (start !== durationMs) fail(`${path}.clips duration mismatch`);
}
