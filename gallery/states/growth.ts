import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { TABLES } from '../../devserver/tables';
import { Context } from '../../src/core/serviceContainer';
import type { CampTab } from '../../src/growth/camp/campViewModel';
import { SkillView } from '../../src/growth/skills/skillView';
import { TalentView } from '../../src/growth/talents/talentView';
import type { ViewBase } from '../../src/ui/views/viewBase';
import { ViewService } from '../../src/ui/views/viewService';
import type { NamedState, States } from '../states';

/** Somebody who has learned a little of everything. */
function experienced(role: Role): void {
  role.profile.level = 11;
  for (const stage of TABLES.stages.keys()) passStage(role, stage, 5000);
  role.goods.resources.set(999, 46);
  const page = role.skills.pages.get(1)!;
  const learned = {
    10100: 5,
    10110: 3,
    10111: 2,
    10200: 4,
    20100: 5,
    20400: 3,
    20600: 1,
    20800: 2,
    21000: 5,
  };
  for (const [skill, level] of Object.entries(learned)) page.set(Number(skill), level);

  role.goods.resources.set(101, 126400).set(102, 1380);
  const levels = [
    22, 14, 12, 45, 16, 8, 21, 9, 12, 11, 7, 13, 6, 11, 13, 5, 9, 16, 3, 18, 7, 10, 12, 4, 2, 6, 1,
  ];
  for (const [index, level] of levels.entries()) role.talents.levels.set(index + 1, level);
  Object.assign(role.talents, { times: 313, drawLevel: 2978, advancedId: 29 });
}

const camp = (tab: CampTab, rest: Partial<NamedState> = {}): NamedState => ({
  screen: 'CampUI',
  role: experienced,
  param: {
    get views() {
      return Context.getService(ViewService);
    },
    navigation: { tab },
  },
  ...rest,
});

async function once<T>(find: () => T | null | undefined): Promise<T> {
  for (;;) {
    const found = find();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

// The pages inside the camp, once the server has told what they show.
const skillsIn = ({ node }: ViewBase) =>
  once(() => {
    const page = node.getComponentInChildren(SkillView)?.viewModel;
    return page?.state.value.canSwitch ? page : null;
  });
const talentsIn = ({ node }: ViewBase) =>
  once(() => {
    const page = node.getComponentInChildren(TalentView)?.viewModel;
    return page?.state.value.singleAvailable && !page.state.value.busy ? page : null;
  });

export const states: States = {
  skills: camp('Skills'),
  talents: camp('Talent'),
  'talent-detail': camp('Talent', {
    opened: async (view) => (await talentsIn(view)).select(12),
  }),
  'talent-draw': camp('Talent', {
    async opened(view) {
      (await talentsIn(view)).draw(5);
      await new Promise((resolve) => setTimeout(resolve, 7000));
    },
  }),
  'skill-detail': camp('Skills', {
    opened: async (view) => (await skillsIn(view)).selectSkill(10200),
  }),
};
