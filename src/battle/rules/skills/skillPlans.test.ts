/*
 * Checks how compileBattleSkills turns a loadout and equipment into plans, which loadouts it
 * refuses, and how skillOperationValue reads arguments. The cases use the COMBAT skill table, with
 * single rows replaced in a copy where a special row is needed, so the shared table stays intact
 * for the other tests. Equipment goes through the real build compiler rather than being written
 * out as a finished build.
 */
import { describe, expect, it } from 'vitest';
import { createCombatAttributes } from '../../sim/attributes';
import { COMBAT } from '../../testSkirmish';
import type { BuildContribution } from '../loadout/build';
import { compileBattleBuild } from '../loadout/buildCompiler';
import { compileBattleSkills, type SkillPlanOperation, skillOperationValue } from './skillPlans';

const learn = (...ids: number[]) => ids.map((id) => ({ id, level: 1 }));
/**
 * Wraps the effects as one piece of equipment on a build without any attributes of its own, so
 * that nothing but these effects can alter a plan.
 */
const build = (...effects: BuildContribution[]) =>
  compileBattleBuild(
    createCombatAttributes([]),
    [{ source: { kind: 'equipment', instanceId: 'a', definitionId: 1, level: 1 }, effects }],
    COMBAT,
  );
const volley = (extraCount: number): BuildContribution => ({
  kind: 'skill-mechanic',
  skillId: 10500,
  mechanic: { kind: 'hammer-volley', extraCount, stunDurationMs: 1, buffId: 1201 },
});

describe('skill plans', () => {
  it('gather each learned tree, the highest root first', () => {
    // The ids are deliberately out of order, so the sequences expected below must come from the
    // compiler's sorting.
    const { active, passive } = compileBattleSkills(
      COMBAT.skills,
      learn(10100, 10800, 10121, 10120, 10110, 20900),
    );
    expect(active.map(({ config }) => config.id)).toEqual([10800, 10100]);
    const strike = active[1]!;
    // Parents come before children and siblings go by id. The other learned root stays out of this
    // tree.
    expect(strike.nodeIds).toEqual([10100, 10110, 10120, 10121]);
    expect(strike.operations.map(({ nodeId, operation }) => [nodeId, operation.type])).toEqual([
      [10100, 'damage'],
      [10110, 'convert-damage'],
      [10120, 'convert-damage'],
      [10121, 'apply-buff'],
    ]);
    // Both 10110 and 10120 convert damage, and the later of the two sets the icon. 10121 comes
    // after them but does not count as a branch that changes the look.
    expect(strike.displayIcon).toBe('skill_10120');
    // 20900 is learned too, yet it contributes no passive operations.
    expect(passive).toEqual([]);
  });

  it('show the root as long as no branch of its own has an icon', () => {
    // An empty icon takes 10110 out of the choice, and learning 10111 below does not supply
    // another.
    const skills = { ...COMBAT.skills, 10110: { ...COMBAT.skills[10110]!, skillIcon: '' } };
    expect(compileBattleSkills(skills, learn(10100, 10110, 10111)).active[0]!.displayIcon).toBe(
      'skill_10100',
    );
  });

  it('count the levels and changes that equipment adds', () => {
    const equipment = build(
      { kind: 'skill-level', skillId: 10100, levels: 2 },
      {
        kind: 'skill-parameter',
        skillId: 10100,
        parameter: 'damageMultiplierBasisPoints',
        modifier: { operation: 'add', value: 7 },
      },
    );
    const [plan] = compileBattleSkills(COMBAT.skills, [{ id: 10100, level: 5 }], equipment).active;
    // 5 allocated levels and 2 from equipment.
    expect(plan!.level).toBe(7);
    // The values follow the raised level: 16000 at level 1, 1500 for each of the 6 further levels,
    // then the flat 7 from equipment, 25007 in all.
    expect(plan!.operations[0]!.values.damageMultiplierBasisPoints).toBe(16000 + 6 * 1500 + 7);
  });

  // Each row holds the expected message followed by the arguments of the call. The entries with
  // level 0 show that arcane and unknown ids are refused even when they are not learned. The two
  // volleys make 1 + 200 + 56 = 257 hammers, one too many.
  it.each<[message: string, ...Parameters<typeof compileBattleSkills>]>([
    ['skill_build.10110: 尚未解锁前置节点 10100', COMBAT.skills, learn(10110)],
    ['奥术应填写 arcaneLoadout，由波次获得，不能放入普通 skills', COMBAT.skills, [{ id: 101, level: 0 }]],
    ['技能节点 999 不存在', COMBAT.skills, [{ id: 999, level: 0 }]],
    ['同次落锤数量超过空间实体上限', COMBAT.skills, learn(10500), build(volley(200), volley(56))],
    [
      '尚未实现 重击 的 dance',
      { 10100: { ...COMBAT.skills[10100]!, executor: { key: 'dance', args: {} } } },
      learn(10100),
    ],
    [
      '尚未实现技能节点 10100 的 dance',
      {
        10100: { ...COMBAT.skills[10100]!, operations: [{ stage: 'build-cast', type: 'dance', args: {} }] },
      },
      learn(10100),
    ],
  ])('are refused with "%s"', (message, ...given) => {
    // A string given to toThrow has to occur within the message, so it need not be the whole of
    // it.
    expect(() => compileBattleSkills(...given)).toThrow(message);
  });

  it('allow 256 hammers', () => {
    // The largest volley allowed: 1 + 200 + 55 = 256. Together with the refused 257 above this
    // pins the limit from both sides.
    const equipment = build(volley(200), volley(55));
    expect(compileBattleSkills(COMBAT.skills, learn(10500), equipment).active[0]!.mechanics).toHaveLength(2);
  });

  it('read an argument as a number or as the name of a level value', () => {
    // The cast is enough because skillOperationValue reads nothing but the arguments and the
    // values.
    const entry = {
      operation: { args: { fixed: 5, named: 'durationMs', unknown: 'width', flag: true } },
      values: { durationMs: 3000 },
    } as unknown as SkillPlanOperation;
    // A fallback of 9 differs from the default of 0, so a result of 9 proves that the given
    // fallback was used.
    const read = (name: string) => skillOperationValue(entry, name, 9);
    // A number is taken as it is and a known name is looked up. A name without a level value, a
    // boolean and a missing argument all give the fallback.
    expect(['fixed', 'named', 'unknown', 'flag', 'absent'].map(read)).toEqual([5, 3000, 9, 9, 9]);
  });
});
