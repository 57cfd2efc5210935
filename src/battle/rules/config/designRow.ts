/*
 * Reads fields of design rows as checked values and converts design numbers into whole battle
 * numbers. Indexing a table checks the shape, the field names and the unique id of each row and
 * wraps it. The remaining fields are checked when a caller asks for them, and a fault throws at
 * once, naming the place. Numbers come out of a row as designed; the conversion is a separate
 * step, since it needs the unit.
 */
import { isPositiveInteger, isRecord } from '../../../base/checks';
import { configError } from './configIssues';
import type { SkillParameterUnit } from './skillTypes';

/** Battle units in one design unit: tables hold percentages and seconds. */
export const COMBAT_DESIGN_UNIT_SCALES: Readonly<Record<SkillParameterUnit, number>> = {
  'basis-points': 100,
  milliseconds: 1000,
  'world-units': 1,
  'world-units-per-second': 1,
  'world-units-per-second-squared': 1,
  count: 1,
};

/** A design number in battle units. Forgives the error of binary fractions, but no further decimals. */
export function convertDesignValue(value: number, unit: SkillParameterUnit, label: string): number {
  const scale = COMBAT_DESIGN_UNIT_SCALES[unit];
  const scaled = value * scale;
  const whole = Math.round(scaled);
  // Units with scale 1 must be exact. For 1.15 percent, 1.15 × 100 gives 114.99999999999999, which
  // is within the tolerance of 115, while 1.155 gives about 115.5 and is refused. The cap keeps
  // the tolerance from growing with large values.
  const tolerance = scale === 1 ? 0 : Math.min(1e-8, 2 * Number.EPSILON * Math.max(1, Math.abs(scaled)));
  // NaN and infinite values end here too, since they do not round to a safe integer.
  if (!Number.isSafeInteger(whole) || Math.abs(scaled - whole) > tolerance)
    throw configError(`${label} 精度无效或超出安全整数范围（% 最多2位小数、秒最多3位，其他单位为整数）`);
  // −0 would show in snapshots that are compared as text.
  return whole + 0;
}

export function requirePositiveId(value: unknown, label: string): number {
  if (!isPositiveInteger(value)) throw configError(`${label} 必须是正安全整数`);
  return value;
}

/** Reads the fields of one design row; what is wrong is named after the row. */
export class DesignRow {
  /**
   * Private, so that rows come from index and have a checked id and no unknown fields.
   */
  private constructor(
    readonly label: string,
    private readonly fields: Readonly<Record<string, unknown>>,
  ) {}

  /** The rows of a table by id, in the table's order. */
  static index(
    rows: unknown,
    table: string,
    rowName: string,
    known: readonly string[],
  ): Map<number, DesignRow> {
    if (!Array.isArray(rows)) throw configError(`${table} 必须是数组`);
    const byId = new Map<number, DesignRow>();
    // The iterator yields holes as undefined, so a gap in the table is refused below and not
    // skipped.
    for (const [index, fields] of rows.entries()) {
      const place = `${table}[${index}]`;
      if (!isRecord(fields)) throw configError(`${place} 必须是对象`);
      // A raw column such as buff_ids is refused where buffIds is the known name; otherwise its
      // data would be lost unnoticed.
      for (const field of Object.keys(fields))
        if (!known.includes(field))
          throw configError(`${place}.${field} 不是战斗组装字段，请先通过读表边界投影`);
      const id = requirePositiveId(fields.id, `${table}.id`);
      if (byId.has(id)) throw configError(`${table} 存在重复 ID ${id}`);
      byId.set(id, new DesignRow(`${rowName} ${id}`, fields));
    }
    return byId;
  }

  text(field: string): string {
    const text = this.requireText(field);
    // The text is already trimmed, so blanks alone count as empty.
    if (text === '') throw configError(`${this.label}.${field} 不能为空`);
    return text;
  }

  optionalText(field: string): string {
    const value = this.fields[field];
    // Null counts as absent here, but a value of another type still throws.
    return value === undefined || value === null ? '' : this.requireText(field);
  }

  number(field: string): number {
    const value = this.fields[field];
    if (!Number.isFinite(value)) throw configError(`${this.label}.${field} 必须是有限数字`);
    return value as number;
  }

  optionalNumber(field: string): number | undefined {
    // Stricter than optionalText: a field that is present with null or undefined throws, and only
    // a field that is not there gives undefined.
    return Object.hasOwn(this.fields, field) ? this.number(field) : undefined;
  }

  positiveId(field: string): number {
    return requirePositiveId(this.fields[field], `${this.label}.${field}`);
  }

  /** Ids of other rows, none twice. */
  ids(field: string): number[] {
    return this.list(field, '必须是正整数 ID 数组，无关联时填写 []').map((value, index, values) => {
      const id = this.listedId(value, field, index);
      // indexOf finds the first occurrence. In [4, 9, 4] the last entry has index 2 but is first
      // found at 0, so it is a repeat.
      if (values.indexOf(id) < index) throw configError(`${this.label}.${field} 不得重复引用 ID ${id}`);
      return id;
    });
  }

  /** Codes, which may repeat. */
  codes(field: string): number[] {
    return this.list(field, '必须是正整数数组，不适用时填写 []').map((value, index) =>
      this.listedId(value, field, index),
    );
  }

  /**
   * Values are matched to parameters by position, so the caller states the exact length and a
   * short list is not padded.
   */
  levelValues(field: string, length: number): number[] {
    const values = this.list(field, '必须是数字数组，无参数时填写 []');
    if (values.length !== length)
      throw configError(`${this.label}.${field} 长度必须为 ${length}，并与数字技能类型的参数顺序一致`);
    return values.map((value, index) => {
      if (!Number.isFinite(value))
        throw configError(`${this.label}.${field}[${index}] 必须是有限数字，不能缺项`);
      return value as number;
    });
  }

  private requireText(field: string): string {
    const value = this.fields[field];
    if (typeof value !== 'string') throw configError(`${this.label}.${field} 必须是字符串`);
    return value.trim();
  }

  /** Holes become absent values. */
  private list(field: string, message: string): unknown[] {
    const value = this.fields[field];
    if (!Array.isArray(value)) throw configError(`${this.label}.${field} ${message}`);
    // Without this copy, map would pass over holes and the checks for missing entries in the
    // callers would not run.
    return Array.from(value);
  }

  private listedId(value: unknown, field: string, index: number): number {
    const place = `${this.label}.${field}[${index}]`;
    if (value === undefined) throw configError(`${place} 不能缺项`);
    return requirePositiveId(value, place);
  }
}
