import { listenTo } from '../../base/listenTo';
import { type Undo, undoAll } from '../../base/undo';
import type { Game } from '../core/game';

/** Carries the page's pointers, keys, visibility and size changes to the game. */
export function listenToPage(game: Game, canvas: HTMLCanvasElement): Undo {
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
  // Phones may tell of their notch and bars only once the window has its size.
  const holderSize = new ResizeObserver(() => game.onNextFrame(() => game.fit()));
  if (game.holder) holderSize.observe(game.holder);
  const ends = [
    listenTo(canvas, 'pointerdown', (event: PointerEvent) => {
      if (event.button !== 0) return;
      // The browser goes on sending a finger's events here when it leaves the canvas.
      if (event.isTrusted) canvas.setPointerCapture(event.pointerId);
      game.input.start(...place(event));
    }),
    listenTo(canvas, 'pointermove', (event: PointerEvent) => game.input.move(...place(event))),
    listenTo(canvas, 'pointerup', (event: PointerEvent) => game.input.end(...place(event))),
    listenTo(canvas, 'pointercancel', (event: PointerEvent) => game.input.cancel(event.pointerId)),
    listenTo(canvas, 'wheel', (event: WheelEvent) => {
      // Two fingers on a touchpad zoom the page. Who did so beside the drawing could not undo it here.
      if (event.ctrlKey) return;
      event.preventDefault();
      // Some mice count lines instead of page pixels.
      const unit = (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 32 : 1) / game.screen.scale;
      game.input.wheel(...placeOf(event), event.deltaX * unit, event.deltaY * unit);
    }),
    listenTo(canvas, 'contextmenu', (event: Event) => event.preventDefault()),
    // Browsers send one after every touch. It would take the focus from the edit box that the touch has just opened.
    listenTo(canvas, 'mousedown', (event: Event) => event.preventDefault()),
    listenTo(window, 'keydown', (event: KeyboardEvent) => game.events.emit('key-down', event)),
    listenTo(window, 'keyup', (event: KeyboardEvent) => game.events.emit('key-up', event)),
    listenTo(window, 'resize', () => game.fit()),
    listenTo(document, 'visibilitychange', () => game.events.emit(document.hidden ? 'hide' : 'show')),
    () => holderSize.disconnect(),
  ];
  return () => undoAll(ends);
}
