/*
 * Builds the states of the camp with its skill and talent pages. `camp` opens the camp on one tab
 * with an experienced role, and whatever is passed as `rest` overrides its fields. An `opened`
 * first waits through `skillsIn` or `talentsIn` until the page has its data, and only then calls
 * the view model. The unknown states go the other way and make the client drop data it already
 * had.
 */
import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { EventTrigger, GameEvent } from '../../src/core/events';
import { Context } from '../../src/core/serviceContainer';
import { game } from '../../src/engine';
import type { CampTab } from '../../src/growth/camp/campViewModel';
import { SkillTreeDrawing } from '../../src/growth/skills/skillTreeDrawing';
import { SkillView } from '../../src/growth/skills/skillView';
import { TalentDrawMotion } from '../../src/growth/talents/draw/talentDrawMotion';
import { TalentView } from '../../src/growth/talents/talentView';
import { PlayerPrefService } from '../../src/player/playerPref';
import type { ViewBase } from '../../src/ui/views/viewBase';
import { ViewService } from '../../src/ui/views/viewService';
import type { NamedState, States } from '../states';
import { pageIn, until } from '../until';

/** Somebody who has learned a little of everything. */
function experienced(role: Role): void {
  role.profile.level = 11;
  role.goods.resources.set(200, 1200);
  travelTo(role);
  // Set after `travelTo`, so 46 is the final amount whatever the journey did to it.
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
  // Object keys are text, and a map tells '10100' from 10100, so each goes back to a number first.
  for (const [skill, level] of Object.entries(learned)) page.set(Number(skill), level);

  role.goods.resources.set(101, 126400).set(102, 1380);
  const levels = [
    22, 14, 12, 45, 16, 8, 21, 9, 12, 11, 7, 13, 6, 11, 13, 5, 9, 16, 3, 18, 7, 10, 12, 4, 2, 6, 1,
  ];
  // Talents are counted from 1: the first entry gives talent 1 level 22, and the last of the 27
  // gives talent 27 level 1.
  for (const [index, level] of levels.entries()) role.talents.levels.set(index + 1, level);
  // `times` is the sum of the levels above, 313, so a change to one of them calls for a change
  // here.
  Object.assign(role.talents, { times: 313, drawLevel: 2978, advancedId: 29 });
}

const camp = (tab: CampTab, rest: Partial<NamedState> = {}): NamedState => ({
  screen: 'CampUI',
  shows: tab === 'Talent' ? 'TalentUI' : 'SkillUI',
  role: experienced,
  param: {
    // A getter, because this object is built when the module loads. The service is looked up only
    // when the screen reads the param.
    get views() {
      return Context.getService(ViewService);
    },
    navigation: { tab },
  },
  ...rest,
});

// The pages inside the camp, once the server has told what they show.
const skillsIn = (view: ViewBase) => pageIn(view, SkillView, ({ state }) => state.value.canSwitch);
/**
 * Waits until a single draw is possible and nothing is under way, so that a `draw` right
 * afterwards meets a page ready for it. With a role that can't afford a draw this could wait
 * forever.
 */
const talentsIn = (view: ViewBase) =>
  pageIn(view, TalentView, ({ state }) => state.value.singleAvailable && !state.value.busy);

/**
 * Given a skill, this returns the function that `opened` needs; the page is waited for only when
 * that one runs.
 */
const detailOf = (skill: number) => async (view: ViewBase) => (await skillsIn(view)).selectSkill(skill);

/** At the end of the animation. */
const drawn = (count: 1 | 5) => async (view: ViewBase) => {
  (await talentsIn(view)).draw(count);
  // Looked for from the scene's first child, not below the camp's own node, as the draw has a
  // window of its own.
  const motion = await until(() => game.scene!.children[0]!.getComponentInChildren(TalentDrawMotion));
  // One big step takes the place of the many frames the animation would otherwise need.
  motion.update(10);
};

/** Everything is open, and nothing learned. */
function beginner(role: Role): void {
  travelTo(role);
  role.goods.resources.set(999, 1).set(101, 90);
}

const SILENT = { silent: true } as const;

export const states: States = {
  camp: {
    screen: 'MainUI',
    shows: 'TalentUI',
    role: experienced,
    opened({ node }) {
      // Goes through the main screen's own button, so the path has to follow the node names there.
      // The node is passed along as the event's argument.
      const entry = node.find('SafeArea/BottomNode/Camp')!;
      entry.emit('click', entry);
    },
  },
  skills: camp('Skills'),
  'skills-locked': camp('Skills', {
    async opened(view) {
      await skillsIn(view);
      const tree = view.node.getComponentInChildren(SkillTreeDrawing)!;
      // When it appears, the page looks for the newest skill itself.
      await until(() => tree.node.activeInHierarchy);
      tree.focus(10410);
    },
  }),
  'skills-unknown': camp('Skills', {
    async opened(view) {
      await skillsIn(view);
      // Invalidated before the event goes out, so that whoever reads the skills on hearing it
      // finds them gone. The role on the dev server still has them.
      Context.getService(PlayerPrefService)!.skills.invalidate();
      EventTrigger.dispatch(GameEvent.SkillInfoUpdate);
    },
  }),
  'skill-reset': camp('Skills', {
    shows: 'CommonTipView',
    opened: async (view) => (await skillsIn(view)).requestReset(2),
  }),
  'skills-new': camp('Skills', { role: beginner }),
  talents: camp('Talent'),
  'talents-new': camp('Talent', { role: beginner }),
  'talents-unknown': camp('Talent', {
    async opened(view) {
      await talentsIn(view);
      // The same order as for the skills: first drop, then tell.
      Context.getService(PlayerPrefService)!.talents.invalidate();
      EventTrigger.dispatch(GameEvent.TalentInfoUpdate);
    },
  }),
  'talents-busy': camp('Talent', {
    answers: { talent_draw: SILENT },
    opened: async (view) => (await talentsIn(view)).draw(1),
  }),
  'talent-detail': camp('Talent', {
    shows: 'TalentDetailUI',
    opened: async (view) => (await talentsIn(view)).select(12),
  }),
  'talent-draw': camp('Talent', { shows: 'TalentDrawUI', opened: drawn(5) }),
  'talent-draw-one': camp('Talent', { shows: 'TalentDrawUI', opened: drawn(1) }),
  'talent-draw-begins': camp('Talent', {
    shows: 'TalentDrawUI',
    // Unlike `drawn`, this leaves the motion alone, so the animation is seen from its start.
    opened: async (view) => (await talentsIn(view)).draw(5),
  }),
  'skill-detail': camp('Skills', { shows: 'SkillDetailUI', opened: detailOf(10200) }),
  'skill-detail-locked': camp('Skills', { shows: 'SkillDetailUI', opened: detailOf(10410) }),
  'skill-detail-busy': camp('Skills', {
    shows: 'SkillDetailUI',
    answers: { skill_upgrade: SILENT },
    async opened(view) {
      // `upgrade` takes no skill, so one has to be selected before. The second `skillsIn` finds
      // the same page again.
      await detailOf(10200)(view);
      (await skillsIn(view)).upgrade();
    },
  }),
};
