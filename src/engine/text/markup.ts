/** What tags change; a style without a member takes it from around it. */
export interface MarkupStyle {
  readonly color?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly size?: number;
  readonly outlineColor?: string;
  readonly outlineWidth?: number;
}

export interface MarkupRun {
  readonly text: string;
  readonly style: MarkupStyle;
}

const COLOR = '#(?:[0-9a-f]{8}|[0-9a-f]{6}|[0-9a-f]{3})';

/** Each kind of tag: how it opens and what it changes. Whatever matches none of them is text. */
const TAGS: { name: string; opens: RegExp; style: (values: (string | undefined)[]) => MarkupStyle }[] = [
  { name: 'color', opens: new RegExp(`^<color=(${COLOR})>$`, 'i'), style: ([, color]) => ({ color }) },
  { name: 'b', opens: /^<b>$/i, style: () => ({ bold: true }) },
  { name: 'i', opens: /^<i>$/i, style: () => ({ italic: true }) },
  { name: 'size', opens: /^<size=(\d{1,3})>$/i, style: ([, size]) => ({ size: Number(size) }) },
  {
    name: 'outline',
    opens: new RegExp(`^<outline(?: +color=(${COLOR}))?(?: +width=(\\d{1,2}(?:\\.\\d+)?))?>$`, 'i'),
    style: ([, color, width]) => ({ outlineColor: color ?? '#000000', outlineWidth: Number(width ?? 1) }),
  },
];

const ENTITIES: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&amp;': '&' };

const readEntities = (text: string) => text.replace(/&(?:lt|gt|amp);/g, (entity) => ENTITIES[entity]!);

interface Token {
  readonly text: string;
  readonly opens?: { name: string; style: MarkupStyle };
  readonly closes?: string;
  /** Set on both tags once they have found each other. */
  paired: boolean;
}

function readToken(text: string): Token {
  const closes = /^<\/(\w+)>$/.exec(text)?.[1]?.toLowerCase();
  if (closes) return { text, closes, paired: false };
  for (const { name, opens, style } of TAGS) {
    const match = opens.exec(text);
    if (match) return { text, opens: { name, style: style([...match]) }, paired: false };
  }
  return { text, paired: false };
}

/** Splits marked-up text into runs of one style. Tags that are unknown, unclosed or crossed show as text. */
export function parseMarkup(source: string): MarkupRun[] {
  const tokens = source.split(/(<[^<>]*>)/).map(readToken);
  const open: Token[] = [];
  for (const token of tokens) {
    if (token.opens) open.push(token);
    if (!token.closes) continue;
    const from = open.findLastIndex((one) => one.opens!.name === token.closes);
    if (from < 0) continue;
    open[from]!.paired = true;
    token.paired = true;
    open.length = from;
  }

  const runs: MarkupRun[] = [];
  const styles: MarkupStyle[] = [{}];
  for (const token of tokens) {
    if (token.paired && token.opens) {
      styles.push({ ...styles.at(-1), ...token.opens.style });
    } else if (token.paired) {
      styles.pop();
    } else if (token.text) {
      const text = /^<br ?\/?>$/i.test(token.text) ? '\n' : readEntities(token.text);
      runs.push({ text, style: styles.at(-1)! });
    }
  }
  return runs;
}
