/*
 * Runs the server clock and the request cooldown on fake time, so that each moment is exact. A row
 * sets the clock, asks for the next refresh and compares the answer with a date built in local
 * time, as the clock's own midnights are.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DateUtil } from './dateUtil';
import { RequestGuard } from './requestGuard';

beforeEach(() => vi.useFakeTimers());
// The offset is static and would otherwise shift the clock of the tests that follow.
afterEach(() => {
  DateUtil.setServerTimeOffset(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Months count from 0, so 5 is June and `local(1, 0, 6)` is midnight on the 1st of July.
 */
const local = (day: number, hour = 0, month = 5) => new Date(2026, month, day, hour).getTime();
/**
 * Seconds since midnight, 05:00 and 18:00, in the ascending order that the day search expects.
 */
const HOURS = [5 * 3600, 18 * 3600];

describe('server clock', () => {
  // The 15th of June 2026 is a Monday.
  it.each([
    ['next of the day', local(15, 10), () => DateUtil.getNextRefreshDayTime(HOURS), local(15, 18)],
    ['first of tomorrow', local(15, 19), () => DateUtil.getNextRefreshDayTime(HOURS), local(16, 5)],
    ['midnight by default', local(15, 19), () => DateUtil.getNextRefreshDayTime([]), local(16)],
    ['same weekday', local(15, 10), () => DateUtil.getWeekTime(1), local(22)],
    ['tomorrow', local(14, 10), () => DateUtil.getWeekTime(1), local(15)],
    ['nearest weekday', local(15, 10), () => DateUtil.getNextRefreshWeekTime([1, 0, 6]), local(20)],
    ['day past this month', local(1, 1), () => DateUtil.getMonthTime(1), local(1, 0, 6)],
    ['nearest day of a month', local(10), () => DateUtil.getNextRefreshMonthTime([5, 20]), local(20)],
    ['next year', local(31, 10, 11), () => DateUtil.getMonthTime(1), new Date(2027, 0, 1).getTime()],
  ])('finds the %s', (_name, now, next, expected) => {
    vi.setSystemTime(now);
    expect(new Date(next())).toEqual(new Date(expected));
  });

  it('runs ahead by what the server said, and answers 0 for an empty list', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.setSystemTime(1000);
    DateUtil.setServerTimeOffset(60000);
    expect(DateUtil.now()).toBe(61000);
    expect(DateUtil.getNextRefreshWeekTime([])).toBe(0);
    expect(error).toHaveBeenCalledWith('[DateUtil] timeList is null');
  });
});

it('lets a request through once in its cooldown', () => {
  const guard = new RequestGuard();
  const ask = (key = 'rename', milliseconds = 1000) => guard.tryCooldown(key, milliseconds);
  expect([ask(), ask(), ask('other')]).toEqual([true, false, true]);
  vi.advanceTimersByTime(999);
  // Asking with a shorter cooldown does not help: the 1000 of the call that got through still
  // holds at 999.
  expect([ask(), ask('rename', 1)]).toEqual([false, false]);
  vi.advanceTimersByTime(1);
  expect(ask()).toBe(true);
  // With the clock an hour back the key opens at once, though none of its new cooldown has passed.
  DateUtil.setServerTimeOffset(-3600000);
  expect(ask()).toBe(true);
});
