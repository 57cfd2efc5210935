const DAY_MS = 86400000;

export enum TimeRfType {
  Once = 0,
  Day = 1,
  Week = 2,
}

/** The device's clock corrected by the server's, and the local moments at which things refresh. */
export class DateUtil {
  private static serverTimeOffset = 0;

  static setServerTimeOffset(offsetMs: number): void {
    DateUtil.serverTimeOffset = offsetMs;
  }

  static now(): number {
    return Date.now() + DateUtil.serverTimeOffset;
  }

  /** Today's midnight and so many seconds. */
  static getDayTime(seconds: number): number {
    return new Date(DateUtil.now()).setHours(0, 0, 0, 0) + seconds * 1000;
  }

  /** The first of the given seconds of the day that is still to come; they are expected in order. */
  static getNextRefreshDayTime(secondsList: readonly number[]): number {
    const seconds = secondsList.length > 0 ? secondsList : [0];
    const now = DateUtil.now();
    const today = seconds.map((second) => DateUtil.getDayTime(second)).find((time) => time > now);
    return today ?? DateUtil.getDayTime(seconds[0]!) + DAY_MS;
  }

  /** Midnight of the next such weekday after today, 0 being Sunday. */
  static getWeekTime(weekday: number): number {
    const now = DateUtil.now();
    const difference = weekday - new Date(now).getDay();
    const day = new Date(now + (difference > 0 ? difference : difference + 7) * DAY_MS);
    return day.setHours(0, 0, 0, 0);
  }

  static getNextRefreshWeekTime(weekdays: readonly number[]): number {
    return earliest(weekdays, DateUtil.getWeekTime);
  }

  /** Midnight of the next such day of a month. */
  static getMonthTime(day: number): number {
    const now = DateUtil.now();
    const date = new Date(now);
    const thisMonth = new Date(date.getFullYear(), date.getMonth(), day).getTime();
    return thisMonth > now ? thisMonth : new Date(date.getFullYear(), date.getMonth() + 1, day).getTime();
  }

  static getNextRefreshMonthTime(days: readonly number[]): number {
    return earliest(days, DateUtil.getMonthTime);
  }
}

function earliest(list: readonly number[], timeOf: (entry: number) => number): number {
  if (list.length === 0) {
    console.error('[DateUtil] timeList is null');
    return 0;
  }
  return Math.min(...list.map(timeOf));
}

/** A span of time as clocks show it: 04:32, from an hour on, or when asked to, with the hours: 01:04:32. */
export function clockText(seconds: number, withHours = seconds >= 3600): string {
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60];
  if (withHours) parts.unshift(Math.floor(seconds / 3600));
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
