import { append } from '../base/append';
import { isFilledText, isPositiveInteger } from '../base/checks';
import { Generation } from '../base/generation';
import { Observable } from './observable';

/** Names of screens in guide steps. */
export const GuideViews = {
  Home: '关卡大厅界面',
  Settlement: '结算',
  SettlementWindow: '结算界面',
  Inventory: '装备背包页',
  EquipmentDetail: '装备详细页',
  Talent: '营地-天赋界面',
  Skills: '营地-技能界面',
  SkillDetail: '技能详细页',
} as const;

/** Names of what is to be touched in guide steps. */
export const GuideButtons = {
  StartBattle: '开始战斗',
  Confirm: '确认',
  Inventory: '装备背包',
  Camp: '营地',
  FirstEquipment: '背包位置1',
  Wear: '装备按钮',
  Stage: '关卡入口',
  Learn: '学习按钮',
  SkillsTab: '技能分页',
  FirstSkill: '技能1',
} as const;

export enum GuideStepType {
  /** Everything around the target is dimmed and blocked. */
  Forced = 1,
  /** Outline and caption only. */
  Soft = 2,
}

type GuideCompletion = 'click' | 'target' | 'action' | 'request';

/** A row of base_guide. Without the `ui_…` and `complete_…` columns every open screen is asked for the target. */
export interface GuideStep {
  readonly id: number;
  readonly group: number;
  /** 1, 2, 3 … within the group. */
  readonly step: number;
  readonly type: GuideStepType;
  readonly view_path: string;
  readonly btn_path: string;
  readonly ui_bundle?: string;
  readonly ui_path?: string;
  readonly node_path?: string;
  readonly complete_type?: GuideCompletion | '';
  /** Name of the view action or of the account request that completes the step. */
  readonly complete_event?: string;
  readonly content?: string;
  /** 2 puts the caption below the target. */
  readonly content_offset?: number;
}

export type ReportGuideStep = (group: number, step: number) => Promise<unknown>;

/** Runs the guides that the server triggers, one group after another, and reports each finished step. */
export class GuideRunner {
  readonly current = new Observable<GuideStep | null>(null);
  /** Groups that are done, or were triggered since the last reset. */
  private readonly history = new Set<number>();
  private readonly seen = new Set<number>();
  private readonly groups = new Map<number, readonly GuideStep[]>();
  private readonly queue: number[] = [];
  private configured = false;
  /** Ends with a reset, after which the answer to a report concerns nobody. */
  private readonly session = new Generation();
  private reporting = false;

  constructor(
    private readonly report: ReportGuideStep,
    private readonly onFailure: (error: unknown) => void,
  ) {}

  configure(rows: readonly object[]): void {
    this.groups.clear();
    const groups = new Map<number, GuideStep[]>();
    for (const row of rows as readonly GuideStep[]) append(groups, row.group, row);
    for (const [group, steps] of groups) {
      steps.sort((left, right) => left.step - right.step);
      if (isValidGroup(steps)) this.groups.set(group, steps);
      else console.warn('[Guide] Invalid group', group);
    }
    this.configured = true;
    this.startNext();
  }

  replaceHistory(groups: readonly number[]): void {
    this.history.clear();
    for (const group of groups) this.history.add(group);
  }

  trigger(group: number): void {
    if (!isPositiveInteger(group) || this.seen.has(group) || this.history.has(group)) return;
    this.seen.add(group);
    this.history.add(group);
    this.queue.push(group);
    this.startNext();
  }

  /** Reports the current step; the next one follows once the server has taken note. */
  async finish(step: GuideStep): Promise<void> {
    if (step !== this.current.value || this.reporting) return;
    const isCurrent = this.session.current();
    this.reporting = true;
    let next: GuideStep | null = null;
    try {
      this.current.value = null;
      await this.report(step.group, step.step);
      next = this.groups.get(step.group)?.[step.step] ?? null;
    } catch (error) {
      if (isCurrent()) this.onFailure(error);
    }
    if (!isCurrent()) return;
    this.reporting = false;
    this.current.value = next;
    this.startNext();
  }

  /** Gives up the current group. */
  cancel(): void {
    this.current.value = null;
    this.startNext();
  }

  reset(): void {
    this.session.next();
    this.reporting = false;
    this.queue.length = 0;
    this.seen.clear();
    this.history.clear();
    this.current.value = null;
  }

  private startNext(): void {
    while (this.configured && !this.current.value && !this.reporting && this.queue.length > 0) {
      const group = this.queue.shift()!;
      const first = this.groups.get(group)?.[0];
      if (first) this.current.value = first;
      else console.warn('[Guide] Unknown group', group);
    }
  }
}

function isValidGroup(steps: readonly GuideStep[]): boolean {
  return steps.every(
    (step, index) =>
      step.step === index + 1 &&
      (step.type === GuideStepType.Forced || step.type === GuideStepType.Soft) &&
      isValidStep(step),
  );
}

function isValidStep(step: GuideStep): boolean {
  const labelled = isFilledText(step.view_path) && isFilledText(step.btn_path);
  const located = [step.ui_bundle, step.ui_path, step.node_path, step.complete_type, step.complete_event];
  if (!located.some(Boolean)) return labelled;
  if (!isFilledText(step.ui_bundle) || !isFilledText(step.ui_path)) return false;
  switch (step.complete_type || 'click') {
    case 'target':
      return labelled && !step.node_path && !step.complete_event;
    case 'click':
      return isFilledText(step.node_path) && !step.complete_event;
    case 'action':
    case 'request':
      return isFilledText(step.node_path) && isFilledText(step.complete_event);
    default:
      return false;
  }
}
