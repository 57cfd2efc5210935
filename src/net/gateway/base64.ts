/**
 * Turns bytes into Base64 text, three bytes at a time into four digits.
 */
const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** Standard Base64 with padding. Mini-game hosts have no `btoa`. */
export function toBase64(bytes: Uint8Array): string {
  let text = '';
  for (let index = 0; index < bytes.length; index += 3) {
    const bits = (bytes[index]! << 16) | ((bytes[index + 1] ?? 0) << 8) | (bytes[index + 2] ?? 0);
    for (let digit = 0; digit < 4; digit++) {
      // A single byte gives two digits and two signs of padding, since 0 + 2 > 1.
      text += index + digit > bytes.length ? '=' : ALPHABET[(bits >> (18 - 6 * digit)) & 63];
    }
  }
  return text;
}
