import { type Node, stopTweensOf, tween } from '../../engine';
import { button, label, panel, put, setAvailable, setText } from '../../ui/kit';

export interface CampNotice {
  readonly node: Node;
  readonly refresh: Node;
  /** Nothing to say hides it. */
  show(hint: string, available: boolean): void;
}

const PATIENCE = 0.5;
const FADE = 0.15;

/** Says why a page of the camp shows nothing, with a button that asks the server again. */
export function campNotice(refreshKey: 'skill_refresh' | 'talent_refresh'): CampNotice {
  const node = panel('plate', { name: 'Notice', width: 560, height: 196, active: false });
  node.blocksTouches = true;
  const hint = put(node, label('body', '', { name: 'Hint', width: 500, height: 60, wrap: true }), 30, 20);
  const refresh = put(node, button('secondary', { name: 'Refresh', text: { key: refreshKey } }), 160, 86);
  node.on('destroyed', () => stopTweensOf(node));
  return {
    node,
    refresh,
    show(words, available) {
      const appears = words !== '' && !node.active;
      node.active = words !== '';
      if (appears) {
        // What is known again in a moment is not worth a word.
        stopTweensOf(node);
        node.opacity = 0;
        tween(node).to(PATIENCE, { opacity: 0 }).to(FADE, { opacity: 255 }).start();
      }
      setText(hint, words);
      setAvailable(refresh, available);
    },
  };
}
