import { isNonNegativeInteger, isPositiveInteger } from '../base/checks';
import type { s2c_skill_info, s2c_skill_update, t_skill_page } from '../net/schema/player';

/** The presets of learned skills; the server always holds exactly these. */
export const SKILL_PAGE_IDS = [1, 2, 3] as const;
export type SkillPageId = (typeof SKILL_PAGE_IDS)[number];

export interface SkillPage {
  readonly id: SkillPageId;
  /** Points spent on this page, passives included. */
  readonly used: number;
  /** Learned levels by skill id; level 0 is not learned. */
  readonly levels: ReadonlyMap<number, number>;
}

/** The three skill pages as the server holds them. A message that makes no sense changes nothing. */
export class SkillInventory {
  /** A complete snapshot has come since the last invalidation. */
  ready = false;
  /** A change to the skills is on its way. */
  pending = false;
  activePage: SkillPageId = 1;
  pages: readonly SkillPage[] = [];

  applyInfo(info: s2c_skill_info): void {
    const pages = (info.page_list ?? []).map(readPage);
    const active = info.page_id ?? 0;
    const complete = pages.length === SKILL_PAGE_IDS.length;
    if (
      !isPageId(active) ||
      !complete ||
      SKILL_PAGE_IDS.some((id) => !pages.some((page) => page.id === id))
    ) {
      throw new Error('Incomplete skill snapshot');
    }
    this.pages = Object.freeze(pages);
    this.activePage = active;
    this.ready = true;
  }

  update(change: s2c_skill_update): void {
    const pages = new Map(this.pages.map((page) => [page.id, page]));
    for (const page of (change.page_list ?? []).map(readPage)) pages.set(page.id, page);
    this.pages = Object.freeze([...pages.values()].sort((left, right) => left.id - right.id));
  }

  switchPage(page: number): void {
    if (!isPageId(page)) throw new Error('Invalid active skill page');
    this.activePage = page;
  }

  invalidate(): void {
    this.ready = false;
    this.pending = false;
  }

  reset(): void {
    this.invalidate();
    this.activePage = 1;
    this.pages = [];
  }
}

const isPageId = (id: number): id is SkillPageId => (SKILL_PAGE_IDS as readonly number[]).includes(id);

function readPage({ page_id: id = 0, used_points: used = 0, skill_list = [] }: t_skill_page): SkillPage {
  if (!isPageId(id) || !isNonNegativeInteger(used)) throw new Error('Invalid skill page');
  const levels = new Map<number, number>();
  for (const { id: skill = 0, lv = 0 } of skill_list) {
    if (!isPositiveInteger(skill) || !isNonNegativeInteger(lv)) throw new Error('Invalid learned skill');
    levels.set(skill, lv);
  }
  return Object.freeze({ id, used, levels });
}
