/*
 * Rewrites a battle definition so that its actors carry timelines in milliseconds, measured from
 * the clips of their skeletons. Skills are resolved for all actors first, then basic attacks, and
 * each pass copies the stage instead of changing it. The two passes fail differently: a skill that
 * cannot be played is logged and dropped, while a missing or invalid basic attack throws and ends
 * the whole resolving.
 */
import { createApplicationLogger } from '../../core/logger';
import { compileBattleBuild } from '../rules/loadout/buildCompiler';
import { skillHitCount } from '../rules/skills/skillExecution';
import { compileBattleSkills, type SkillPlan } from '../rules/skills/skillPlans';
import type { ActionTimeline, AttackTimeline, BattleDefinition, StageActorConfig } from '../sim/definition';
import { readSideScrollStageConfig } from '../sim/definitionValidation';
import { BattleSkillExecutor } from '../sim/vocabulary';

/** A skeleton's clip with the events that lie on it; times are seconds. */
export interface SpineClipInfo {
  readonly name: string;
  readonly duration: number;
  /**
   * A hit event without a time is an error; events of other names are ignored, whatever their
   * time.
   */
  readonly events?: readonly { readonly name: string; readonly time?: number }[];
}

/**
 * Asked up to twice for an actor, once in each pass, and again for others with the same skeleton.
 */
type SpineClipReader = (skeletonKey: string) => readonly SpineClipInfo[];

interface SkillClips {
  readonly animation: string;
  /**
   * Once named, this clip is required: if it is missing, the whole skill is dropped.
   */
  readonly landingAnimation?: string;
  /** Plays the clip once for each hit. */
  readonly repeatPerHit?: boolean;
}

export interface SpineActionProfile {
  readonly basic: readonly string[];
  /** By the skill's executor. */
  readonly skills: Readonly<Record<string, SkillClips>>;
}

/** The second spelling stands in skeletons that have been drawn long ago. */
export const SPINE_HIT_EVENT_NAMES: readonly string[] = ['event1', 'even1'];

/** Skeletons whose clips follow a plan of their own. */
export const SPINE_ACTION_PROFILES: Readonly<Record<string, SpineActionProfile>> = {
  'spine/role/juese001/skeleton': {
    basic: ['normalA'],
    skills: {
      [BattleSkillExecutor.Melee]: { animation: 'normalB' },
      [BattleSkillExecutor.Leap]: { animation: 'skill1', landingAnimation: 'skill2' },
      [BattleSkillExecutor.Charge]: { animation: 'skill3' },
      [BattleSkillExecutor.Parabolic]: { animation: 'skill4' },
      [BattleSkillExecutor.Hammer]: { animation: 'skill5' },
      [BattleSkillExecutor.MultiHit]: { animation: 'skill6', repeatPerHit: true },
      [BattleSkillExecutor.Wave]: { animation: 'skill7' },
      [BattleSkillExecutor.Summon]: { animation: 'skill8' },
    },
  },
};

const USUAL_BASIC_CLIPS: readonly string[] = ['normalA'];
/** How far behind its clip's end an event may lie, in seconds. */
const EVENT_TOLERANCE = 0.001;

const logger = createApplicationLogger('BattleSkillAction');
const milliseconds = (seconds: number) => Math.round(1000 * seconds);
const isPlayable = ({ duration }: SpineClipInfo) => Number.isFinite(duration) && duration > 0;

/** Half of the clip when no event says better. */
function clipHitTimesMs({ name, duration, events = [] }: SpineClipInfo): number[] {
  // Names are filtered before times are checked, so an unrelated event cannot make the clip
  // invalid.
  const times = events
    .filter((event) => SPINE_HIT_EVENT_NAMES.includes(event.name))
    .map(({ time }) => {
      // Written as a negation so that NaN fails as well. A clip of 0.8 seconds accepts times from
      // 0 to 0.801.
      if (time === undefined || !(time >= 0 && time <= duration + EVENT_TOLERANCE))
        throw new Error(`Invalid event1 time: ${name}`);
      return milliseconds(time);
    });
  // Duplicates are removed after rounding, so two events within the same millisecond are one hit.
  // The list is never empty, which the repeated plays rely on. Without events a clip of 0.75
  // seconds hits at 500 * 0.75 = 375 ms.
  return times.length > 0 ? [...new Set(times)].sort((a, b) => a - b) : [Math.round(500 * duration)];
}

const clipTimeline = (clip: SpineClipInfo): AttackTimeline => ({
  animation: clip.name,
  durationMs: milliseconds(clip.duration),
  hitTimesMs: clipHitTimesMs(clip),
});

/** Attacks and skills last as long as their clips and hit at the clips' events. */
export function resolveSpineBattleActions(
  definition: BattleDefinition,
  readClips: SpineClipReader,
): BattleDefinition {
  // The skill pass runs inside, so its warnings come before any error about a basic attack.
  return mapActors(resolveSpineSkillActions(definition, readClips), (actor) => ({
    ...actor,
    basicAttackActions: basicAttackActions(actor.prefabKey, readClips(actor.prefabKey)),
  }));
}

/** A skill without a usable clip leaves the actor, with all that its tree has. */
export function resolveSpineSkillActions(
  definition: BattleDefinition,
  readClips: SpineClipReader,
): BattleDefinition {
  return mapActors(definition, (actor) => withSkillActions(actor, definition, readClips));
}

function mapActors(
  definition: BattleDefinition,
  change: (actor: StageActorConfig) => StageActorConfig,
): BattleDefinition {
  const stage = readSideScrollStageConfig(definition);
  const { player, monsters, waves } = stage;
  // In this order: the first actor that cannot fight is named in the error.
  return {
    ...definition,
    payload: {
      ...stage,
      player: change(player),
      ...(monsters && {
        monsters: Object.fromEntries(Object.entries(monsters).map(([id, monster]) => [id, change(monster)])),
      }),
      waves: waves.map((wave) => ({ ...wave, enemies: wave.enemies.map(change) })),
    },
  };
}

function basicAttackActions(prefabKey: string, clips: readonly SpineClipInfo[]): AttackTimeline[] {
  const names = SPINE_ACTION_PROFILES[prefabKey]?.basic ?? USUAL_BASIC_CLIPS;
  const timelines = names.flatMap((name) => {
    const clip = clips.find((candidate) => candidate.name === name);
    // An absent clip is passed over as long as another name is found, but one that is there and
    // has no usable duration throws.
    if (!clip) return [];
    if (!isPlayable(clip)) throw new Error(`Invalid basic attack animation: ${prefabKey}/${name}`);
    return [clipTimeline(clip)];
  });
  if (timelines.length === 0) throw new Error(`Missing basic attack animation: ${prefabKey}`);
  return timelines;
}

function withSkillActions(
  actor: StageActorConfig,
  { combatConfig }: BattleDefinition,
  readClips: SpineClipReader,
): StageActorConfig {
  const build = compileBattleBuild(actor.attributes, actor.buildSources ?? [], combatConfig);
  // Without a combat config there is nothing to look skills up in, so the actor keeps them as they
  // are.
  if (!combatConfig) return actor;
  const { skills = [] } = actor;
  const { active } = compileBattleSkills(combatConfig.skills, skills, build);
  const clips = readClips(actor.prefabKey);
  const actions: Record<string, ActionTimeline> = {};
  // Failures are kept by root, because one failing skill takes along all the actor's skills under
  // the same root.
  const failedRoots = new Set<number>();
  for (const plan of active) {
    const { id, rootSkillId } = plan.config;
    try {
      actions[id] = skillTimeline(actor, plan, clips);
    } catch (error) {
      failedRoots.add(rootSkillId);
      logger.warn('skipped skill', { id, error });
    }
  }
  if (active.length === 0) return actor;
  // A skill that the config does not know counts as its own root.
  return {
    ...actor,
    skillActions: actions,
    skills: skills.filter(({ id }) => !failedRoots.has(combatConfig.skills[id]?.rootSkillId ?? id)),
  };
}

function skillTimeline(
  { displayName, prefabKey }: StageActorConfig,
  plan: SkillPlan,
  clips: readonly SpineClipInfo[],
): ActionTimeline {
  const { name: skillName, executor, spineAnimation } = plan.config;
  // Throws instead of returning nothing; the caller turns that into a dropped skill.
  const timelineOf = (name: string): AttackTimeline => {
    const clip = clips.find((candidate) => candidate.name === name);
    if (!clip || !isPlayable(clip))
      throw new Error(`${displayName} 的技能 ${skillName} 缺少有效动作 ${name}`);
    return clipTimeline(clip);
  };
  const planned = SPINE_ACTION_PROFILES[prefabKey]?.skills[executor.key];
  const hits = executor.key === BattleSkillExecutor.MultiHit ? skillHitCount(plan) : 1;
  // Only matters for skeletons or executors without a plan: several hits prefer 'skill2' if the
  // skeleton has it, and everything else takes 'skill1'.
  const multiClip = hits > 1 && clips.some(({ name }) => name === 'skill2') ? 'skill2' : 'skill1';
  // The skill's own animation goes first, then the skeleton's plan, then the usual clip. An empty
  // name falls through to the next.
  const timeline = timelineOf(spineAnimation || planned?.animation || multiClip);
  // Repeating and landing come from the plan even when the skill names its own animation.
  return {
    ...(planned?.repeatPerHit ? repeated(timeline, skillHitCount(plan)) : timeline),
    ...(planned?.landingAnimation && { landingAction: timelineOf(planned.landingAnimation) }),
  };
}

/** Only the first hit of each play counts. */
function repeated({ animation, durationMs, hitTimesMs }: AttackTimeline, count: number): AttackTimeline {
  // Plays follow one another without a gap. Three plays of 800 ms start at 0, 800 and 1600 and
  // last 2400 in all; with a first hit at 400 they strike at 400, 1200 and 2000.
  const starts = Array.from({ length: count }, (_, play) => play * durationMs);
  return {
    animation,
    durationMs: durationMs * count,
    clips: starts.map((startMs) => ({ animation, startMs, durationMs })),
    hitTimesMs: starts.map((startMs) => startMs + hitTimesMs[0]!),
  };
}
