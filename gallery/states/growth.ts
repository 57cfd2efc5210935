import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { TABLES } from '../../devserver/tables';
import { Context } from '../../src/core/serviceContainer';
import type { CampTab } from '../../src/growth/camp/campViewModel';
import { SkillView } from '../../src/growth/skills/skillView';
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

/** The page inside the camp, once the server's answers are drawn. */
async function skillPage(camp: ViewBase): Promise<SkillView> {
  for (;;) {
    const page = camp.node.getComponentInChildren(SkillView);
    if (page?.viewModel.state.value.canSwitch) return page;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

export const states: States = {
  skills: camp('Skills'),
  'skill-detail': camp('Skills', {
    async opened(view) {
      const page = await skillPage(view);
      page.viewModel.selectSkill(10200);
    },
  }),
};
