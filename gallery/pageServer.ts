import { GameServer, type ServerSocket } from '../devserver/gameServer';
import { Switches } from '../devserver/switches';
import { SeededBattleRandom } from '../src/battle/sim/random';
import { type ClientSocket, OtherSocket, SocketState } from '../src/net/clientSocket';

/** Both ends of a connection that never leaves the page. Frames arrive one after another, never at once. */
class PageSocket extends OtherSocket {
  private readonly listeners = new Map<string, (frame: Uint8Array) => void>();

  constructor(accept: (end: ServerSocket) => void) {
    super();
    const close = () => this.close();
    accept({
      on: (event: string, listener: (frame: Uint8Array) => void) => this.listeners.set(event, listener),
      send: (frame) => queueMicrotask(() => this.onmessage?.({ data: frame.buffer } as never)),
      close: () => queueMicrotask(close),
      terminate: close,
    });
    queueMicrotask(() => {
      if (this.readyState === SocketState.Connecting) this.opened();
    });
  }

  send(frame: Uint8Array<ArrayBuffer>): void {
    const copy = frame.slice();
    queueMicrotask(() => this.listeners.get('message')?.(copy));
  }

  close(): void {
    if (this.readyState === SocketState.Closed) return;
    this.readyState = SocketState.Closed;
    this.listeners.get('close')?.(new Uint8Array());
    queueMicrotask(() => this.closed());
  }
}

/** The stand-in game server inside this page. Its luck is the same at every start, so that pictures are as well. */
export function startPageServer(switches = new Switches()) {
  const luck = new SeededBattleRandom(7);
  let lastId = 100000;
  const now = () => switches.now();
  const rules = { now, random: () => luck.nextUint32() / 2 ** 32, newId: () => ++lastId };
  const game = new GameServer(rules, { isValid: () => true }, switches);
  return { game, openSocket: (): ClientSocket => new PageSocket((end) => game.accept(end)) };
}
