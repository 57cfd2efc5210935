/*
 * Turns the state of a battle into the plain texts, ratios and flags that its screen shows.
 * `projectBattleHud` is the way in: it takes the hero's part from `battleHudState`, picks at most
 * one panel, and hands both to the helpers for slots, hint, modal and summary. Nothing is kept
 * between calls, so equal states give equal projections, which `sameBattleHud` can compare. The
 * hero's last sighting comes in with the state and keeps the screen filled after a fall.
 */
import { clamp } from '../../base/clamp';
import { sameContent } from '../../base/sameContent';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import type { RewardItem } from '../sim/ports';
import type { BattleSettlementState } from '../sim/settlement';
import {
  type BattleEntitySnapshot,
  type BattleSnapshot,
  heroOf,
  type SkillSlotSnapshot,
} from '../sim/snapshot';
import { BattleProgress } from '../sim/vocabulary';
import type { BattleUIState } from './battleUiModel';

/** How many slots and markers the screen has; the ids themselves mean nothing. */
export interface BattleHudSlots {
  readonly skillIds: readonly number[];
  readonly arcaneIds: readonly number[];
  readonly markerCount: number;
}

interface BattleHudSkill extends SkillSlotSnapshot {
  /** Of the cooldown, rounded up. */
  readonly seconds: number;
  /**
   * What is left of the cooldown, from 1 at its start to 0 when ready.
   */
  readonly ratio: number;
}

/**
 * `player` may be a hero no longer in the fight, shown from its last sighting with no health; it
 * is absent if none was ever seen.
 */
export interface BattleHudHero {
  readonly player?: BattleEntitySnapshot;
  readonly skills: readonly BattleHudSkill[];
  readonly progress: BattleSnapshot['progress'];
  readonly result: BattleSnapshot['result'];
  readonly hpRatio: number;
}

export interface BattleHudSlotState {
  /** Absent for an empty slot. */
  readonly skillId?: number;
  readonly icon: string;
  /**
   * False for a slot with nothing in it; such a slot still exists, so that the number of slots
   * stays the same.
   */
  readonly visible: boolean;
  readonly title: string;
  /** Whole seconds; empty when ready. */
  readonly cooldown: string;
  /** The shade over the icon, from 0 (ready) to 1. */
  readonly fill: number;
  /**
   * A skill needs a running battle and a living hero; an arcane only needs the hero not to have
   * fallen.
   */
  readonly enabled: boolean;
  /** Why a skill cannot be cast. */
  readonly unavailable?: string;
  /**
   * For an arcane its level, as in ×2; for a skill the place of its pending order, or nothing.
   */
  readonly level: string;
}

/**
 * Covers errors, loading and settings. Victory and defeat leave it invisible and use the
 * settlement summary instead.
 */
export interface BattleHudModal {
  readonly visible: boolean;
  readonly title: string;
  readonly message: string;
  /** Which of its buttons show. */
  readonly close: boolean;
  readonly shake: boolean;
  /**
   * Follows the right to leave, whichever panel is open, even when the modal is not visible.
   */
  readonly exit: boolean;
}

export interface BattleSettlementSummary {
  readonly title: string;
  readonly canExit: boolean;
  readonly victory: boolean;
  readonly stage: string;
  readonly settled: boolean;
  readonly progress: string;
  readonly duration: string;
  /**
   * Empty until the settlement is done, even if rewards are already known.
   */
  readonly rewards: readonly RewardItem[];
  readonly message: string;
}

/** Everything that the battle screen shows besides the fight. */
export interface BattleHudProjection {
  /** What the hero had stays in sight, without life. */
  readonly fallen: boolean;
  readonly hpRatio: number;
  readonly health: string;
  readonly player: string;
  readonly level: string;
  readonly power: string;
  readonly stage: string;
  readonly waves: string;
  readonly progressRatio: number;
  readonly warningSequence: number;
  /**
   * One flag for each marker along the wave bar, true once its wave is reached.
   */
  readonly markers: readonly boolean[];
  readonly automatic: boolean;
  readonly autoTitle: string;
  readonly speed: string;
  readonly shake: string;
  readonly hint: string;
  readonly skills: readonly BattleHudSlotState[];
  readonly arcanes: readonly BattleHudSlotState[];
  readonly modal: BattleHudModal;
  /** Only while a victory or defeat is shown. */
  readonly settlement: BattleSettlementSummary | null;
}

type Panel = 'error' | 'loading' | 'settings' | 'victory' | 'defeat';

/**
 * `satisfies` makes the compiler demand a valid text key for each panel, while the exact keys stay
 * known.
 */
const PANEL_TITLES = {
  error: 'battle_load_failed',
  loading: 'battle_loading',
  settings: 'battle_settings',
  victory: 'battle_victory',
  defeat: 'battle_defeat',
} as const satisfies Record<Panel, TextKey>;

/** One list for all, so that projections without rewards are known to be equal. */
const NO_REWARDS: readonly RewardItem[] = [];
/**
 * Takes the name out of its wrapper, with half-width or full-width brackets: 奥术<火球> becomes 火球. A
 * name of another form stays as it is.
 */
const ARCANE_WRAPPER = /^奥术[<＜](.+)[>＞]$/su;

/**
 * A whole of 0 gives 0 instead of a division by zero, so a skill without a cooldown counts as
 * ready.
 */
const ratioOf = (part: number, whole: number) => (whole > 0 ? clamp(part / whole, 0, 1) : 0);

/** Of a hero that has fallen, what `lastWithHero` shows of it stays. */
export function battleHudState(
  snapshot: BattleSnapshot,
  stepSeconds: number,
  lastWithHero?: BattleSnapshot,
): BattleHudHero {
  const { progress, result } = snapshot;
  const lastSeen = lastWithHero && heroOf(lastWithHero.entities);
  // The last sighting may still carry health from before the fall, so it is set to 0; callers tell
  // a fallen hero by that.
  const player = heroOf(snapshot.entities) ?? (lastSeen && { ...lastSeen, hp: 0 });
  // Cooldowns are rounded up so that 0 appears only when the skill is ready: 41 ticks of 0.05 s
  // are 2.05 s and show as 3. Pending orders are dropped once the hero is dead, since its last
  // sighting may still hold some.
  return {
    player,
    skills: (player?.skills ?? []).map((skill) => ({
      ...skill,
      pendingOrder: player!.hp > 0 ? skill.pendingOrder : undefined,
      seconds: Math.ceil(skill.cooldownTicks * stepSeconds),
      ratio: ratioOf(skill.cooldownTicks, skill.totalCooldownTicks),
    })),
    progress,
    result,
    hpRatio: player ? ratioOf(player.hp, player.maxHp) : 0,
  };
}

export function projectBattleHud(state: BattleUIState, slots: BattleHudSlots): BattleHudProjection {
  const { snapshot, stepSeconds } = state.battle;
  // Before the first snapshot there is no hero, and the fallbacks below fill the screen with zeros
  // and empty texts.
  const hero = snapshot ? battleHudState(snapshot, stepSeconds, state.lastWithHero) : undefined;
  const { player, progress } = hero ?? {};
  const fallen = player !== undefined && player.hp <= 0;
  // For a fallen hero the switch is read from the last snapshot that had one, so the button keeps
  // the setting from before the fall.
  const automatic = (fallen ? state.lastWithHero?.progress : progress)?.autoEnabled ?? false;
  const panel = panelOf(state);
  // Leaving is barred while the settlement is under way, whatever the context allows.
  const canExit = state.context.canExit && state.battle.settlement?.phase !== 'pending';
  return {
    fallen,
    hpRatio: hero?.hpRatio ?? 0,
    health: text('battle_health', { hp: Math.ceil(player?.hp ?? 0), max: Math.ceil(player?.maxHp ?? 0) }),
    player: player?.displayName ?? '',
    level: String(player?.level ?? 0),
    power: text('battle_power', { power: state.context.combatPower ?? '--' }),
    stage: progress?.stageTitle ?? '',
    waves: text('battle_waves', { wave: progress?.currentWave ?? 0, total: progress?.totalWaves ?? 0 }),
    progressRatio: progress?.completionRatio ?? 0,
    warningSequence: state.warningSequence,
    markers: Array.from({ length: slots.markerCount }, (_, i) => {
      if (!progress) return false;
      // Spreads the markers evenly over the waves, rounding up: three markers for 10 waves light
      // at waves 4, 7 and 10.
      return progress.currentWave >= Math.ceil(((i + 1) * progress.totalWaves) / slots.markerCount);
    }),
    automatic,
    autoTitle: text(automatic ? 'battle_auto' : 'battle_manual'),
    speed: text('battle_speed', { speed: state.speed }),
    shake: text(state.shake ? 'battle_shake_on' : 'battle_shake_off'),
    hint: hintOf(state, player, progress?.state),
    skills: skillSlots(slots, hero?.skills ?? [], unavailableReason(state, player)),
    arcanes: arcaneSlots(slots, player, stepSeconds, fallen),
    modal: modalOf(state, panel, canExit),
    settlement: panel === 'victory' || panel === 'defeat' ? summaryOf(state, panel, canExit) : null,
  };
}

/**
 * An empty text means that skills can be cast; `skillSlots` relies on this to enable them. The
 * phase is asked first, so a pause is named even when the hero is down.
 */
function unavailableReason({ battle }: BattleUIState, player: BattleEntitySnapshot | undefined): string {
  const { phase } = battle;
  if (phase === 'paused') return text('battle_input_paused');
  if (phase === 'loading' || phase === 'idle') return text('battle_loading');
  // A missing hero counts as defeated too.
  if ((player?.hp ?? 0) <= 0) return text('battle_input_defeated');
  // Any phase left over here, such as an error, reads as a finished battle.
  return phase === 'running' ? '' : text('battle_input_finished');
}

/**
 * The order is the priority: an error or loading covers open settings, and settings cover a
 * result.
 */
function panelOf({ battle, settingsOpen, resultShown }: BattleUIState): Panel | null {
  if (battle.phase === 'error' || battle.phase === 'loading') return battle.phase;
  if (settingsOpen) return 'settings';
  // The outcome counts only once the result has been shown; `||` turns both false and a missing
  // outcome into null.
  return (resultShown && battle.snapshot?.result?.outcome) || null;
}

function hintOf(
  { notice }: BattleUIState,
  player: BattleEntitySnapshot | undefined,
  progress: BattleProgress | undefined,
): string {
  // Waiting for the next wave outranks any notice.
  if (progress === BattleProgress.Waiting) return text('battle_advancing');
  switch (notice?.type) {
    case 'ready':
      return text('stage_online_battle_hint');
    case 'rejected':
      return text('battle_cast_unavailable');
    case 'cast':
      return text('battle_cast', { name: notice.name });
    case 'arcane':
      return text('battle_arcane_gain', { name: notice.name, level: notice.level });
    case 'inspect-arcane': {
      // The notice carries only an id, so name and level come from the hero's present state. An
      // arcane it does not have reads as locked, with ×0.
      const arcane = player?.arcanes?.find(({ id }) => id === notice.id);
      const name = arcane?.name ?? text('battle_arcane_locked');
      return text('battle_arcane_hint', { name, level: `×${arcane?.level ?? 0}` });
    }
    default:
      return '';
  }
}

/**
 * Sorting by id keeps a skill in its slot even if the snapshot lists them in another order.
 */
const byId = (a: { readonly id: number }, b: { readonly id: number }) => a.id - b.id;

function skillSlots(
  { skillIds }: BattleHudSlots,
  skills: readonly BattleHudSkill[],
  unavailable: string,
): BattleHudSlotState[] {
  // Copied first, because `sort` works in place and the list is only lent.
  const sorted = [...skills].sort(byId);
  // The slots set the length: surplus skills are left out, and slots without a skill come out
  // empty and fully shaded.
  return skillIds.map((_, i) => {
    const skill = sorted[i];
    return {
      skillId: skill?.id,
      icon: skill?.icon ?? '',
      visible: !!skill,
      title: skill?.name ?? '',
      cooldown: skill && skill.seconds > 0 ? String(skill.seconds) : '',
      fill: skill?.ratio ?? 1,
      enabled: !!skill && !unavailable,
      unavailable,
      level: skill?.pendingOrder ? text('battle_pending_order', { order: skill.pendingOrder }) : '',
    };
  });
}

function arcaneSlots(
  { arcaneIds }: BattleHudSlots,
  player: BattleEntitySnapshot | undefined,
  stepSeconds: number,
  fallen: boolean,
): BattleHudSlotState[] {
  // Arcanes at level 0 take no slot, so the others close up. `filter` already returns a new list,
  // which may be sorted in place.
  const sorted = (player?.arcanes ?? []).filter(({ level }) => level > 0).sort(byId);
  return arcaneIds.map((_, i) => {
    const arcane = sorted[i];
    const { cooldownTicks = 0, totalCooldownTicks = 0 } = arcane ?? {};
    // Without a total there is nothing to wait for, so no shade is drawn.
    const ratio = totalCooldownTicks > 0 ? cooldownTicks / totalCooldownTicks : 0;
    return {
      skillId: arcane?.id,
      icon: arcane?.icon ?? '',
      visible: !!arcane,
      title: arcane?.name.replace(ARCANE_WRAPPER, '$1') ?? '',
      cooldown: cooldownTicks > 0 ? String(Math.ceil(cooldownTicks * stepSeconds)) : '',
      fill: arcane ? ratio : 1,
      enabled: !!arcane && !fallen,
      level: `×${arcane?.level ?? 0}`,
    };
  });
}

/**
 * Settings cannot be closed while the settlement is pending.
 */
function modalOf({ battle }: BattleUIState, panel: Panel | null, exit: boolean): BattleHudModal {
  const settlement = battle.settlement?.phase;
  return {
    visible: panel !== null && panel !== 'victory' && panel !== 'defeat',
    title: panel ? text(PANEL_TITLES[panel]) : '',
    message: modalMessage(panel, settlement),
    close: panel === 'settings' && settlement !== 'pending',
    shake: panel === 'settings',
    exit,
  };
}

function modalMessage(panel: Panel | null, settlement: BattleSettlementState['phase'] | undefined): string {
  // The state of the settlement comes before the panel: even with settings open, the text tells of
  // a failed or pending one.
  if (settlement === 'error') return text('stage_settlement_incomplete');
  if (settlement === 'pending') return text('stage_settling');
  if (panel === 'error') return text('battle_retry_hint');
  return panel === 'settings' ? text('battle_controls_hint') : '';
}

function summaryOf(
  { battle, rewards }: BattleUIState,
  panel: 'victory' | 'defeat',
  canExit: boolean,
): BattleSettlementSummary {
  const { snapshot, stepSeconds, settlement } = battle;
  const settled = settlement?.phase === 'done';
  // Rounded down, so 99.9 % reads as 99 and 100 appears only when all is done.
  const percent = Math.floor(100 * (snapshot?.progress.completionRatio ?? 0));
  // The tick of the result is the length of the fight: 2500 ticks of 0.05 s are 125 s, shown as
  // 02:05. Without a result it is 00:00.
  const time = minutesAndSeconds((snapshot?.result?.tick ?? 0) * stepSeconds);
  return {
    title: text(PANEL_TITLES[panel]),
    canExit,
    victory: panel === 'victory',
    stage: snapshot?.progress.stageTitle ?? '',
    settled,
    progress: text('battle_settlement_progress', { percent }),
    duration: text('battle_settlement_duration', { time }),
    rewards: settled ? rewards : NO_REWARDS,
    message: settlementMessage(settlement?.phase, rewards.length > 0),
  };
}

/**
 * A settlement that has not begun reads like one under way. Once it is done, the text is needed
 * only when there are no rewards to list.
 */
function settlementMessage(phase: BattleSettlementState['phase'] | undefined, hasRewards: boolean): string {
  if (phase === 'error') return text('stage_settlement_incomplete');
  if (phase !== 'done') return text('stage_settling');
  return hasRewards ? '' : text('stage_reward_empty');
}

/**
 * Minutes are not turned into hours: 3725 s give 62:05. Fractions are cut off, and negative times
 * become 00:00.
 */
function minutesAndSeconds(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  const two = (value: number) => String(value).padStart(2, '0');
  return `${two(Math.floor(whole / 60))}:${two(whole % 60)}`;
}

/** Whether both look the same on the screen. */
export const sameBattleHud = (a: BattleHudProjection, b: BattleHudProjection): boolean => sameContent(a, b);
