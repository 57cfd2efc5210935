import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/** What the login gateway vouches for and the game server believes. */
export interface Ticket {
  readonly account_id: string;
  readonly timestamp: number;
  readonly is_white: boolean;
  readonly sign: string;
}

const LIFETIME_SECONDS = 600;

/** Signs and checks tickets with a key that only this process knows. */
export class TicketOffice {
  private readonly key = randomBytes(32);

  constructor(private readonly now: () => number) {}

  issue(account_id: string): Ticket {
    const ticket = { account_id, timestamp: this.seconds(), is_white: false };
    return { ...ticket, sign: this.sign(ticket) };
  }

  isValid(ticket: Ticket): boolean {
    const given = Buffer.from(ticket.sign);
    const expected = Buffer.from(this.sign(ticket));
    const age = this.seconds() - ticket.timestamp;
    return given.length === expected.length && timingSafeEqual(given, expected) && age <= LIFETIME_SECONDS;
  }

  private seconds(): number {
    return Math.floor(this.now() / 1000);
  }

  private sign({ account_id, timestamp, is_white }: Omit<Ticket, 'sign'>): string {
    return createHmac('sha256', this.key).update(`${account_id}:${timestamp}:${is_white}`).digest('hex');
  }
}
