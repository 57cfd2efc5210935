import type { Undo } from '../../base/undo';

import type { Game } from '../core/game';

type Listener = (event: never) => void;

/** Carries the page's pointers, keys, visibility and size changes to the game. */
export function listenToPage(game: Game, canvas: HTMLCanvasElement): Undo {
  const ends: Undo[] = [];
  const listen = (source: EventTarget, type: string, handler: Listener) => {
    source.addEventListener(type, handler as EventListener);
    ends.push(() => source.removeEventListener(type, handler as EventListener));
  };
  const placeOf = (event: MouseEvent): [number, number] => {
    const box = canvas.getBoundingClientRect();
    const { width, height } = game.screen;
    return [
      ((event.clientX - box.left) / box.width) * width,
      (1 - (event.clientY - box.top) / box.height) * height,
    ];
  };
  const place = (event: PointerEvent): [number, number, number] => [event.pointerId, ...placeOf(event)];

  canvas.style.touchAction = 'none';
  listen(canvas, 'pointerdown', (event: PointerEvent) => {
    if (event.button !== 0) return;
    // The browser goes on sending a finger's events here when it leaves the canvas.
    if (event.isTrusted) canvas.setPointerCapture(event.pointerId);
    game.input.start(...place(event));
  });
  listen(canvas, 'pointermove', (event: PointerEvent) => game.input.move(...place(event)));
  listen(canvas, 'pointerup', (event: PointerEvent) => game.input.end(...place(event)));
  listen(canvas, 'pointercancel', (event: PointerEvent) => game.input.cancel(event.pointerId));
  listen(canvas, 'wheel', (event: WheelEvent) => {
    event.preventDefault();
    // Some mice count lines instead of page pixels.
    const unit = (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 32 : 1) / game.screen.scale;
    game.input.wheel(...placeOf(event), event.deltaX * unit, event.deltaY * unit);
  });
  listen(canvas, 'contextmenu', (event: Event) => event.preventDefault());
  listen(window, 'keydown', (event: KeyboardEvent) => game.events.emit('key-down', event));
  listen(window, 'keyup', (event: KeyboardEvent) => game.events.emit('key-up', event));
  listen(window, 'resize', () => game.fit());
  listen(document, 'visibilitychange', () => game.events.emit(document.hidden ? 'hide' : 'show'));
  return () => {
    for (const end of ends.splice(0)) end();
  };
}
