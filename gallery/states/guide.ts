/*
 * Takes states from other files and lays a step of the guide over them. The wrapped state's own
 * role and `opened` run first, so the screen is complete when the guide is configured and
 * triggered by its group.
 */
import type { Role } from '../../devserver/role';
import { progression } from '../../src/core/progression';
import steps from '../../src/data/base_guide.json';
import type { NamedState, States } from '../states';
import { states as equipment } from './equipment';
import { states as windows } from './windows';

/** A screen of another state as the guide shows it at this step of its table. */
const guided = (state: NamedState, id: keyof typeof steps): NamedState => ({
  ...state,
  role(role: Role) {
    state.role?.(role);
    role.guide.add(1);
  },
  async opened(view) {
    await state.opened?.(view);
    const { guides } = progression()!;
    // Renumbered to 1, since it is the only step configured.
    guides.configure([{ ...steps[id], step: 1 }]);
    guides.trigger(steps[id].group);
  },
});

export const states: States = {
  'guide-settlement': guided(windows.settlement!, '2'),
  'guide-wear': guided(equipment['equipment-detail']!, '5'),
};
