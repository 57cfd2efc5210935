/*
 * Feeds badge points to the service as the server would send them and checks which queries match,
 * which points are ignored and when bindings are told.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { intToLong } from '../base/longValue';
import { RedDotService, RedDotType } from './redDots';

afterEach(() => vi.restoreAllMocks());

const { BattlePass, Mail, ShopFree, Skill, StageReward } = RedDotType;
/**
 * Shown unless a case gives another status.
 */
const point = (type: number, args: number[] = [], status = 2) => ({
  base_id: type,
  args: args.map(intToLong),
  status,
});

it('matches shown badges by type and leading arguments', () => {
  const dots = new RedDotService();
  dots.replace([point(StageReward, [1001, 2]), point(Mail), point(Skill, [], 1)]);
  const matches = (...args: string[]) => dots.matches([{ type: StageReward, args }]);
  // Fewer arguments ask more broadly: '1001' alone finds chest 2 of that stage, and none finds any
  // stage.
  expect([matches('1001', '2'), matches('1001'), matches()]).toEqual([true, true, true]);
  expect([matches('1001', '3'), matches('1002'), dots.matches([])]).toEqual([false, false, false]);
  // Skill came with status 1, so it is known but not shown.
  expect([dots.redDotState([Skill, Mail]), dots.redDotState([Skill])]).toEqual([true, false]);

  // Type and arguments name the badge: the first point hides the one for chest 2, the second adds
  // chest 3.
  dots.update([point(StageReward, [1001, 2], 1), point(StageReward, [1001, 3])]);
  expect([matches('1001', '2'), matches('1001', '3')]).toEqual([false, true]);
  dots.replace();
  expect(dots.redDotState([StageReward, Mail])).toBe(false);
});

it.each([
  ['unknown kind', point(12)],
  ['no kind', { status: 2 }],
  ['missing argument', point(StageReward, [1001])],
  ['no such chest', point(StageReward, [1001, 4])],
  ['zero argument', point(ShopFree, [0])],
  ['argument too many', point(Mail, [1])],
])('ignores a badge with %s', (_fault, bad) => {
  const dots = new RedDotService();
  // The good badge comes after the bad one, to show that the rest of the list is still read.
  dots.replace([bad, point(BattlePass)]);
  expect(dots.redDotState([0, Mail, ShopFree, StageReward, 12 as RedDotType])).toBe(false);
  expect(dots.redDotState([BattlePass])).toBe(true);
});

it('tells every binding of a change, past failing ones, until it is disposed', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const dots = new RedDotService();
  const refresh = vi.fn();
  let broken = false;
  dots.on({
    refresh() {
      if (broken) throw new Error('gone');
    },
  });
  dots.on({ refresh });
  // Only from now on, because `on` refreshes at once and would let the error through.
  broken = true;
  dots.update([point(Mail)]);
  expect(refresh).toHaveBeenCalledTimes(2);
  expect(warn).toHaveBeenCalledWith('[RedDotService] Refresh failed', expect.any(Error));
  dots.dispose();
  dots.replace([point(Mail)]);
  // One call from `on`, one from `update` and one from `dispose`; the `replace` after that is
  // ignored.
  expect(refresh).toHaveBeenCalledTimes(3);
  expect(dots.redDotState([Mail])).toBe(false);
});
