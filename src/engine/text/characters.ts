/** Marks, joiners and characters beyond the basic plane: only these need the slow way. */
const JOINED = /[\u0300-\u036f]|\u200d|\u20e3|\ufe0f|[\ud800-\udfff]/;

let segmenter: Intl.Segmenter | null = null;

/** What a reader takes for single characters; an emoji made of several code points stays one. */
export function characters(text: string): string[] {
  if (!JOINED.test(text)) return text.split('');
  if (typeof Intl === 'undefined' || !Intl.Segmenter) return [...text];
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), (part) => part.segment);
}

/** Han, kana, full-width signs and the like: a line may break beside them. */
const WIDE = /[\u2e80-\u9fff\uac00-\ud7af\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef]|[\ud840-\ud87f]/;
const NEVER_FIRST = /[!%),.:;?\]}·°’”…、。〉》」』】〕！％），．：；？］｝～]/;
const NEVER_LAST = /[([{$‘“〈《「『【〔（［｛￥]/;

/** Whether a line may end after `before` when `after` follows. */
export function mayBreak(before: string, after: string): boolean {
  if (before === ' ' || before === '-') return after !== ' ';
  if (NEVER_FIRST.test(after) || NEVER_LAST.test(before) || after === ' ') return false;
  return WIDE.test(before) || WIDE.test(after);
}
