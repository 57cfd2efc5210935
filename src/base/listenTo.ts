import type { Undo } from './undo';

/** Listens to a part of the page until taken back. */
export function listenTo(source: EventTarget, type: string, handler: (event: never) => void): Undo {
  source.addEventListener(type, handler as EventListener);
  return () => source.removeEventListener(type, handler as EventListener);
}
