import { expect, it } from 'vitest';
import { heroAttributes } from './heroAttributes';
import { addPiece, type Piece, pieceOf } from './pieces';
import { TABLES } from './tables';
import { newTestRole } from './testRole';

const [MINIMUM_ATTACK, ATTACK, HEALTH] = [1, 2, 9];

/** What a passive skill adds to an attribute of a strong hero. */
function compare(skill: number, level: number, attribute: number, armed: boolean) {
  const role = newTestRole();
  role.profile.level = 60;
  if (!armed) role.equipment.worn = [];
  // A share shows only in what the hero has.
  for (const id of [3, 10, 15]) role.talents.levels.set(id, 20);
  const page = role.skills.pages.get(1)!;
  page.clear();
  const before = heroAttributes(role);
  page.set(skill, level);
  const after = heroAttributes(role);
  return { before, gain: (after.get(attribute) ?? 0) - (before.get(attribute) ?? 0) };
}

it.each<[name: string, skill: number, attribute: number, of?: number | 'itself', part?: number]>([
  ['剑术精通', 20100, MINIMUM_ATTACK, 'itself'],
  ['火焰亲和', 20400, 3, ATTACK],
  ['冰霜亲和', 20500, 4, ATTACK],
  ['闪电亲和', 20600, 5, ATTACK],
  ['毒素亲和', 20700, 6, ATTACK],
  ['坚韧', 20800, HEALTH, 'itself'],
  ['护甲', 20900, 7, 'itself'],
  ['迅捷', 21000, 11, 'itself'],
  ['凶猛', 21100, 15],
  ['残忍', 21110, 17],
  ['盾御', 21200, 19],
  ['吸血', 21300, 23],
  ['强健', 21400, 21, HEALTH, 0.01],
  ['专注', 21500, 16],
])('%s raises its attribute by what it promises', (_, skill, attribute, of, part = 1) => {
  const { base_values, growth_values, max_level } = TABLES.skills.get(skill)!;
  for (const level of [1, max_level]) {
    const share = (base_values[0]! + growth_values[0]! * (level - 1)) / 100;
    const { before, gain } = compare(skill, level, attribute, of === 'itself');
    const whole = of === undefined ? 10000 : before.get(of === 'itself' ? attribute : of)! * part;
    expect(Math.abs(gain - whole * share)).toBeLessThanOrEqual(1);
  }
});

it('raises the health of all that is worn, whichever piece says so', () => {
  const role = newTestRole();
  const wear = (baseId: number, affixes: Piece['affixes'] = []) => {
    const piece = { ...pieceOf(role.game, baseId), affixes };
    role.equipment.worn = [...role.equipment.worn, addPiece(role, piece).id];
    return piece;
  };
  const armour = wear(11021);
  const before = heroAttributes(role).get(HEALTH)!;
  wear(16021, [{ baseId: 5101, args: [HEALTH, 500] }]);
  const own = armour.attributes.find(({ id }) => id === HEALTH)!.val;
  expect(heroAttributes(role).get(HEALTH)! - before).toBe(Math.floor(own * 0.05));
});
