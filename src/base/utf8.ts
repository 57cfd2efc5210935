const REPLACEMENT = 0xfffd;

/** Writes the UTF-8 form of a text at an offset and gives the offset behind it; the room must be there. */
export function writeUtf8(text: string, bytes: Uint8Array, start: number): number {
  let offset = start;
  for (let index = 0; index < text.length; index++) {
    let code = text.charCodeAt(index);
    if (code < 0x80) {
      bytes[offset++] = code;
      continue;
    }
    if (code >= 0xd800 && code < 0xe000) {
      const low = code < 0xdc00 ? text.charCodeAt(index + 1) : 0;
      if (low >= 0xdc00 && low < 0xe000) {
        code = 0x10000 + ((code - 0xd800) << 10) + low - 0xdc00;
        index++;
      } else {
        code = REPLACEMENT;
      }
    }
    if (code < 0x800) {
      bytes[offset++] = 0xc0 | (code >> 6);
    } else {
      if (code < 0x10000) {
        bytes[offset++] = 0xe0 | (code >> 12);
      } else {
        bytes[offset++] = 0xf0 | (code >> 18);
        bytes[offset++] = 0x80 | ((code >> 12) & 0x3f);
      }
      bytes[offset++] = 0x80 | ((code >> 6) & 0x3f);
    }
    bytes[offset++] = 0x80 | (code & 0x3f);
  }
  return offset;
}

export function encodeUtf8(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 3);
  return bytes.slice(0, writeUtf8(text, bytes, 0));
}

/** The same text on hosts without a decoder of their own; what is no UTF-8 becomes U+FFFD. */
export function readUtf8(bytes: Uint8Array, start = 0, end = bytes.length): string {
  let text = '';
  let offset = start;
  while (offset < end) {
    const lead = bytes[offset]!;
    if (lead < 0x80) {
      text += String.fromCharCode(lead);
      offset++;
      continue;
    }
    const more = lead >> 5 === 6 ? 1 : lead >> 4 === 14 ? 2 : lead >> 3 === 30 ? 3 : 0;
    if (more > 0 && offset + more >= end) return `${text}\ufffd`;
    let code = more > 0 ? lead & (0x3f >> more) : -1;
    for (let index = 1; index <= more && code >= 0; index++) {
      const next = bytes[offset + index]!;
      code = next >> 6 === 2 ? code * 64 + (next & 0x3f) : -1;
    }
    // A sequence cut off by another character ends at its lead byte; a complete but forbidden one is consumed.
    offset += code < 0 ? 1 : 1 + more;
    const smallest = more === 1 ? 0x80 : more === 2 ? 0x800 : 0x10000;
    const valid = code >= smallest && code <= 0x10ffff && !(code >= 0xd800 && code < 0xe000);
    text += String.fromCodePoint(valid ? code : REPLACEMENT);
  }
  return text;
}

export function decodeUtf8(bytes: Uint8Array): string {
  return typeof TextDecoder === 'undefined' ? readUtf8(bytes) : new TextDecoder().decode(bytes);
}
