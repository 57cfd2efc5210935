import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { openFightUI } from '../../src/modes/stage/fightUIEntry';
import type { FightUIView } from '../../src/modes/stage/fightUIView';
import type { NamedState, States } from '../states';
import { until } from '../until';

interface Fighter {
  /** Counted from 1. */
  readonly stage: number;
  readonly level: number;
  /** Of all that is worn. */
  readonly quality: number;
  readonly skills: readonly number[];
}

const SKILL_LEVEL = 3;

/** A battle that has just begun. Whether the hero casts by itself, and how fast it goes, is what was chosen last. */
const battle = ({ stage, level, quality, skills }: Fighter): NamedState => ({
  screen: 'FightUI',
  isBattle: true,
  role(role: Role) {
    travelTo(role, 1000 + stage);
    role.profile.level = level;
    const page = role.skills.pages.get(1)!;
    page.clear();
    for (const skill of skills) page.set(skill, SKILL_LEVEL);
    const { equipment, game } = role;
    equipment.pieces.clear();
    equipment.worn = [1, 2, 3, 4, 5, 6, 7].map((slot) => addPiece(role, randomPiece(game, quality, slot)).id);
  },
  open: (views) => openFightUI(views),
  async opened(view) {
    const { viewModel } = view as FightUIView;
    const { state } = viewModel.model;
    await until(() => state.value.mainStage?.ready && !state.value.mainStage.busy);
    await viewModel.start();
  },
});

export const states: States = {
  battle: battle({ stage: 1, level: 1, quality: 1, skills: [10100] }),
  /** Many at once, then a boss. */
  'battle-boss': battle({ stage: 10, level: 16, quality: 4, skills: [10100, 10300, 10500, 10700, 10800] }),
  /** With casters. */
  'battle-far': battle({ stage: 12, level: 16, quality: 4, skills: [10130, 10100, 10200, 10400, 10600] }),
  'battle-lost': battle({ stage: 10, level: 4, quality: 1, skills: [10100, 10300] }),
};
