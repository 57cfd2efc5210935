/*
 * Checks that SkillInventory and TalentInventory take a message whole or not at all. Both tests
 * copy the state, send messages that must throw, compare with the copy, and then send a good
 * change to show that the inventory still works.
 */
import { expect, test } from 'vitest';
import { SkillInventory } from './skillInventory';
import { TalentInventory } from './talentInventory';

const pages = (...ids: number[]) =>
  ids.map((page_id) => ({ page_id, skill_list: [{ id: 31, lv: page_id }] }));

test('a skill snapshot that is not whole changes nothing', () => {
  const skills = new SkillInventory();
  // Sent out of order on purpose: the pages are expected as 1, 2, 3 further down.
  skills.applyInfo({ page_id: 2, page_list: pages(3, 1, 2) });
  // A deep copy, so that a change made in place would show in the comparison as well.
  const before = structuredClone(skills);
  const bad: [object, string][] = [
    [{ page_id: 1, page_list: pages(1, 2) }, 'Incomplete skill snapshot'],
    [{ page_id: 1, page_list: pages(1, 1, 2) }, 'Incomplete skill snapshot'],
    [{ page_list: pages(1, 2, 3) }, 'Incomplete skill snapshot'],
    [{ page_id: 1, page_list: pages(1, 2, 4) }, 'Invalid skill page'],
    [{ page_id: 1, page_list: [{ page_id: 1, skill_list: [{ lv: 1 }] }] }, 'Invalid learned skill'],
  ];
  for (const [info, reason] of bad) expect(() => skills.applyInfo(info)).toThrow(reason);
  expect(() => skills.switchPage(0)).toThrow('Invalid active skill page');
  expect(structuredClone(skills)).toEqual(before);

  // The page is replaced as a whole: without a skill_list page 2 loses its one learned skill,
  // while pages 1 and 3 keep theirs.
  skills.update({ page_list: [{ page_id: 2, used_points: 4 }] });
  expect(skills.pages.map((page) => [page.id, page.used, page.levels.size])).toEqual([
    [1, 0, 1],
    [2, 4, 0],
    [3, 0, 1],
  ]);
});

test('a talent message with one impossible number changes nothing', () => {
  const talents = new TalentInventory();
  talents.applyInfo({ times: 3, draw_lv: 5, list: [{ base_id: 1, lv: 2 }], order_list: [1] });
  talents.applyDraw({ times: 4, base_ids: [1], draw: { dice_list: [6], rate: 10000 } });
  const before = structuredClone(talents);
  // The valid times of 9 comes along with the bad entry; it must not be written before the whole
  // message is checked.
  expect(() => talents.applyInfo({ times: 9, order_list: [-1] })).toThrow('Invalid talent value');
  expect(() => talents.applyDraw({ times: 9, draw: { rate: -1 } })).toThrow('Invalid talent value');
  expect(() => talents.confirm({ draw_lv: 9, advanced_base_id: -1 })).toThrow('Invalid talent value');
  expect(structuredClone(talents)).toEqual(before);
  // Confirming ends the draw and its base ids, but the sequence stays at 1: one draw was accepted,
  // and the refused one did not count.
  talents.confirm({ draw_lv: 11 });
  expect(talents).toMatchObject({
    ready: false,
    draw: null,
    drawnBaseIds: [],
    drawLevel: 11,
    drawSequence: 1,
  });
});
