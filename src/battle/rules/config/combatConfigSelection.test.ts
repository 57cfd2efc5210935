/*
 * Checks how a selection grows from the ids a battle asks for, and that a refused request or a
 * fork leaves the earlier configuration untouched. It also covers the row index behind missing and
 * doubled ids, and the collection of ids from build contributions.
 */
import { describe, expect, it } from 'vitest';
import buffTable from '../../../data/base_buff.json';
import skillTable from '../../../data/base_skill.json';
import {
  BattleCombatConfigSelection,
  battleBuildConfigSelection,
  CombatTableIndex,
} from './combatConfigSelection';

/**
 * Returns a new selection per call, so what one test requires does not carry over to another.
 */
const select = (skillRows: unknown[] = Object.values(skillTable)) =>
  new BattleCombatConfigSelection({ skillRows, buffRows: Object.values(buffTable) });
/**
 * Integer keys come out ascending, whatever the order of the requests.
 */
const idsOf = (table: object) => Object.keys(table).map(Number);

describe('selecting what a battle refers to', () => {
  it('brings along the parents of a skill and the buffs that they bind', () => {
    const { skills, buffs } = select().require({ skillIds: [10111], buffIds: [2101] });
    // Both parents of 10111 come along, and so does buff 1102, which its row binds. Buff 2101 is
    // there because it was asked for by id.
    expect([idsOf(skills), idsOf(buffs)]).toEqual([
      [10100, 10110, 10111],
      [1102, 2101],
    ]);
  });

  it('hands out the same configuration until something is added', () => {
    const selection = select();
    const empty = selection.require();
    expect(empty).toEqual({ skills: {}, buffs: {} });
    const config = selection.require({ skillIds: [10111] });
    expect(config).not.toBe(empty);
    // 10100 and 1102 already came in with 10111, so nothing is added and the very same object is
    // returned.
    expect(selection.require({ skillIds: [10100], buffIds: [1102] })).toBe(config);
  });

  it('stays as it was when something cannot be added, on a fork or not', () => {
    // Breaks one row that the first request does not touch, so it fails only once it is required.
    const broken = Object.values(skillTable).map((row) =>
      row.id === 10200 ? { ...row, max_level: 0 } : row,
    );
    const selection = select(broken);
    const config = selection.require({ skillIds: [10100] });
    expect(() => selection.require({ skillIds: [10100, 999] })).toThrow('技能表 缺少本场引用的 ID 999');
    expect(() => selection.require({ skillIds: [10200] })).toThrow('技能 10200.maxLevel 必须是正安全整数');
    const fork = selection.fork();
    expect(fork.config).toBe(config);
    // The fork starts from the same object, then moves on alone.
    fork.require({ skillIds: [10300] });
    expect(selection.config).toBe(config);
    expect(idsOf(fork.config.skills)).toEqual([10100, 10300]);
  });

  it('complains of a doubled row only when it is asked for', () => {
    // Building the index tolerates the repeated id, the non-numeric id and the null row.
    const index = new CombatTableIndex([{ id: 1 }, { id: 2 }, { id: 2 }, { id: 'x' }, null], '属性表');
    expect(index.get(1)).toEqual({ id: 1 });
    expect(index.get(3, true)).toBeUndefined();
    expect(() => index.get(2, true)).toThrow('[CombatConfig] 属性表 存在重复 ID 2');
    expect(() => index.get(0)).toThrow('[CombatConfig] 属性表 引用 ID 必须是正安全整数');
  });

  it('finds every skill and buff that build contributions name', () => {
    const buff = { kind: 'buff', buffId: 1201, durationMs: 1, strength: 0 } as const;
    const references = battleBuildConfigSelection([
      { kind: 'skill-level', skillId: 10100, levels: 1 },
      {
        kind: 'skill-mechanic',
        skillId: 10500,
        mechanic: { kind: 'hammer-volley', extraCount: 1, stunDurationMs: 1, buffId: 1202 },
      },
      {
        kind: 'received-buff-duration',
        reduction: { selector: 'buff-id', value: 1204, reductionBasisPoints: 1 },
      },
      {
        kind: 'received-buff-duration',
        reduction: { selector: 'buff-type', value: 3, reductionBasisPoints: 1 },
      },
      {
        kind: 'conditional',
        rule: {
          kind: 'conditional-damage',
          requiredSkillId: 20100,
          hitSkillId: 10100,
          targetBuffId: 1101,
          basisPoints: 1,
        },
      },
      {
        kind: 'trigger',
        rule: { id: 'a', event: 'hit', chanceBasisPoints: 1, cooldownMs: 0, effects: [buff, buff] },
      },
    ]);
    // Ids appear in order of first mention and once each, although 1201 and 10100 are named twice.
    // The value 3 of the buff-type selector is a type and not an id, so it is left out.
    expect(references).toEqual({ skillIds: [10100, 10500, 20100], buffIds: [1202, 1204, 1101, 1201] });
  });
});
