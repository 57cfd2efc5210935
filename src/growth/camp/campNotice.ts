import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { type Node, stopTweensOf, tween } from '../../engine';
import { button, label, panel, pin, setText } from '../../ui/kit';

interface CampPageNews {
  /** Why the page shows nothing; "" when it does. */
  readonly hint: string;
  readonly busy: boolean;
}

export interface CampNotice {
  readonly node: Node;
  readonly refresh: Node;
  show(news: CampPageNews): void;
}

const PATIENCE = 0.5;
const FADE = 0.15;
const HEIGHT = { withButton: 196, words: 100 } as const;

/** Says that the server takes its time, or why a page of the camp shows nothing, with a button that asks again. */
export function campNotice(keys: { readonly refresh: TextKey; readonly pending: TextKey }): CampNotice {
  const node = panel('plate', { name: 'Notice', width: 560, height: HEIGHT.withButton, active: false });
  const hint = label('body', '', { name: 'Hint', width: 500, height: 60, wrap: true });
  pin(node, hint, { centerX: 0, top: 20 });
  const refresh = button('secondary', { name: 'Refresh', text: { key: keys.refresh } });
  pin(node, refresh, { centerX: 0, bottom: 18 });
  node.on('destroyed', () => stopTweensOf(node));
  let hasWords = false;
  return {
    node,
    refresh,
    show({ hint: reason, busy }) {
      const words = busy ? text(keys.pending) : reason;
      if (hasWords !== (words !== '')) {
        hasWords = !hasWords;
        stopTweensOf(node);
        node.set({ active: false, opacity: 0 });
        // What is known again in a moment is not worth a word.
        const appear = () => void node.set({ active: true });
        if (hasWords) tween(node).delay(PATIENCE).call(appear).to(FADE, { opacity: 255 }).start();
      }
      // Whatever is under way, the page beneath can be used.
      node.blocksTouches = !busy;
      setText(hint, words);
      refresh.active = !busy;
      node.height = busy ? HEIGHT.words : HEIGHT.withButton;
    },
  };
}
