import type { RequestName } from '../src/net/protocolTable';
import { Archive } from './archive';

/** How one request is answered otherwise than it should be. */
export interface Misbehaviour {
  /** The request is carried out, but nothing comes back. */
  readonly silent?: boolean;
  /** It is carried out so many milliseconds later. */
  readonly delayMs?: number;
  /** It is refused with this message. */
  readonly refusal?: string;
}

/** What the login gateway is asked for. */
export const GATEWAY_REQUESTS = ['login', 'notice'] as const;
export type GatewayRequest = (typeof GATEWAY_REQUESTS)[number];

export const SERVER_LISTS = ['open', 'closed', 'none'] as const;
/** Whether one of the game servers is open, all are under maintenance, or the gateway knows of none. */
export type ServerList = (typeof SERVER_LISTS)[number];

export interface Notice {
  readonly title: string;
  readonly content: string;
}

export const NO_NOTICE: Notice = { title: '', content: '' };
const NOTICE: Notice = {
  title: '地牢公告',
  // Whoever chooses a closed server reads this too.
  content:
    '欢迎来到开发服务器，守灯人。\n这里的进度会一直保留，直到你重新开始。\n旧墓园正在维护，暂时无法进入。',
};

/** What the servers do out of the ordinary, for tests and for trying out screens. */
export class Switches {
  readonly misbehaviours = new Map<RequestName | GatewayRequest, Misbehaviour>();
  /** New sockets are closed at once while this is set. */
  refusesSockets = false;
  servers: ServerList = 'open';
  notice = NOTICE;
  private clockShift: number;

  constructor(private readonly archive = new Archive()) {
    this.clockShift = archive.read('clock shift') ?? 0;
  }

  /** Milliseconds. */
  now(): number {
    return Date.now() + this.clockShift;
  }

  /** Lasts as long as the accounts do: time may not run backwards for them. */
  shiftClock(milliseconds: number): void {
    this.clockShift += milliseconds;
    this.archive.keep('clock shift', this.clockShift);
  }

  behave(): void {
    this.misbehaviours.clear();
    Object.assign(this, { refusesSockets: false, servers: 'open', notice: NOTICE });
  }
}
