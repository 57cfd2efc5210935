import { listenTo } from '../base/listenTo';
import { type Undo, undoAll } from '../base/undo';

/** The part of a browser's WebSocket that the connection uses. */
export interface ClientSocket {
  readonly readyState: number;
  binaryType: string;
  onopen: ((event: never) => void) | null;
  onmessage: ((event: never) => void) | null;
  onerror: ((event: never) => void) | null;
  onclose: ((event: never) => void) | null;
  send(frame: Uint8Array<ArrayBuffer>): void;
  close(): void;
}

export const SocketState = { Connecting: 0, Open: 1, Closed: 3 } as const;

/** A socket with the face of a browser's, for whoever has none of those. */
export abstract class OtherSocket implements ClientSocket {
  readyState: number = SocketState.Connecting;
  binaryType = 'arraybuffer';
  onopen: ClientSocket['onopen'] = null;
  onmessage: ClientSocket['onmessage'] = null;
  onerror: ClientSocket['onerror'] = null;
  onclose: ClientSocket['onclose'] = null;

  abstract send(frame: Uint8Array<ArrayBuffer>): void;
  abstract close(): void;

  protected opened(): void {
    this.readyState = SocketState.Open;
    this.onopen?.(undefined as never);
  }

  protected closed(): void {
    this.readyState = SocketState.Closed;
    this.onclose?.(undefined as never);
  }
}

/** Ends a socket without a word: none of its callbacks is heard any more. */
export function closeQuietly(socket: ClientSocket): void {
  socket.onopen = null;
  socket.onmessage = null;
  socket.onerror = null;
  socket.onclose = null;
  if (socket.readyState !== SocketState.Connecting && socket.readyState !== SocketState.Open) return;
  try {
    socket.close();
  } catch {
    // Some hosts refuse to close a socket that is still connecting; nobody listens to it any more.
  }
}

/** What the device says about its network. */
export interface DeviceNetwork {
  /** False only when the device reports itself offline. */
  isOnline(): boolean;
  listen(online: () => void, offline: () => void): Undo;
}

export const deviceNetwork: DeviceNetwork = {
  isOnline: () => typeof navigator === 'undefined' || navigator.onLine !== false,
  listen(online, offline) {
    if (typeof window === 'undefined' || !window.addEventListener) return () => {};
    const undos = [listenTo(window, 'online', online), listenTo(window, 'offline', offline)];
    return () => undoAll(undos);
  },
};
