const HIGHEST_ID = '9223372036854775807';

/** A whole number above 0 as it is written, without zeros in front. */
export const isPositiveDecimal = (value: unknown): value is string =>
  typeof value === 'string' && /^[1-9][0-9]*$/.test(value);

/** The same within 64 bits with a sign, which every id of the server keeps to. */
export const isIdText = (value: unknown): value is string =>
  isPositiveDecimal(value) &&
  (value.length < HIGHEST_ID.length || (value.length === HIGHEST_ID.length && value <= HIGHEST_ID));

/** A whole number without a sign, zeros in front allowed. */
export const isDigits = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9]+$/.test(value);

/** The same, perhaps below 0. */
export const isSignedDigits = (value: unknown): value is string =>
  typeof value === 'string' && /^-?[0-9]+$/.test(value);
