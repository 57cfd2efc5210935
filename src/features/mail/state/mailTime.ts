const two = (value: number) => String(value).padStart(2, '0');

/** Date and time of a letter on this device's clock; "" without one. */
export function mailTime(seconds: number | undefined): string {
  if (!seconds) return '';
  const at = new Date(seconds * 1000);
  const date = [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-');
  return `${date} ${[at.getHours(), at.getMinutes(), at.getSeconds()].map(two).join(':')}`;
}
