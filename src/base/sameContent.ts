/**
 * Whether two plain values, records and lists say the same. What keeps its content elsewhere than in fields, such as
 * a set, is only the same as itself.
 */
export function sameContent(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!(Array.isArray(a) && Array.isArray(b)) && !(hasFields(a) && hasFields(b))) return false;
  const keys = Object.keys(a) as never[];
  return (
    keys.length === Object.keys(b).length && keys.every((key) => key in b && sameContent(a[key], b[key]))
  );
}

const hasFields = (value: unknown): value is object =>
  Object.prototype.toString.call(value) === '[object Object]';
