import type { Undo } from './undo';

/** Listens to a part of the page until taken back; with `capture` before everything that lies in it. */
export function listenTo(
  source: EventTarget,
  type: string,
  handler: (event: never) => void,
  capture = false,
): Undo {
  source.addEventListener(type, handler as EventListener, capture);
  return () => source.removeEventListener(type, handler as EventListener, capture);
}
