import { keptByTemplates } from '../assets/prefab';
import { playingSounds } from '../audio/audioSource';
import { liveListeners } from '../core/emitter';
import { lifecycle } from '../core/lifecycle';
import { liveNodes } from '../core/node';
import { scheduler } from '../core/scheduler';
import { runningTweens } from '../tween/tween';

/** What may be left behind, and how much of it there is now. */
const leakCounters: Record<string, () => number> = {
  // Loaded prefabs stay cached with their templates, as all assets do.
  nodes: () => liveNodes() - keptByTemplates().nodes,
  sounds: playingSounds,
  tweens: runningTweens,
  timers: () => scheduler.count,
  subscriptions: () => liveListeners() - keptByTemplates().subscriptions,
  'running components': () => lifecycle.runningCount,
};

export function countLeaks(): Record<string, number> {
  return Object.fromEntries(Object.entries(leakCounters).map(([name, count]) => [name, count()]));
}
