/*
 * Checks when the skill lesson, guide group 5, is offered after a battle.
 */
import { expect, it } from 'vitest';
import { addResource, SKILL_POINT } from './goods';
import { guideAfterBattle } from './guide';
import { travelTo } from './stageProgress';
import { newTestRole } from './testRole';

it('teaches skills with the first one, unless the player has mastered it by himself', () => {
  const offeredAt = (level: number) => {
    const role = newTestRole();
    role.profile.level = 10;
    travelTo(role, 1005);
    addResource(role, SKILL_POINT, 10);
    // With the earlier groups finished, group 5 is the next in line, so only its own condition
    // decides.
    for (const group of [1, 2, 3, 4]) role.guide.add(group);
    role.skills.pages.get(role.skills.activePage)!.set(10100, level);
    guideAfterBattle(role);
    return [...role.offeredGuides];
  };
  // At level 1 the skill can still be learned and the lesson is offered; at level 5 it is not.
  expect([offeredAt(1), offeredAt(5)]).toEqual([[5], []]);
});
