import { vi } from 'vitest';
import { type Handlers, listenable } from './listenable';

interface HostParams extends Record<string, unknown> {
  success(record?: unknown): void;
  fail(failure?: unknown): void;
}

/** The Douyin host with the functions that a test gives it, in the place where games look for it. */
export class FakeDouyin {
  /** The events sent to the host's statistics. */
  readonly reports: [name: string, params: object][] = [];
  readonly handlers: Handlers = {};
  private readonly functions: Record<string, unknown> = {
    reportEvent: (name: string, params: object) => void this.reports.push([name, params]),
  };

  constructor() {
    vi.stubGlobal('tt', this.functions);
  }

  give(functions: Record<string, unknown>): this {
    Object.assign(this.functions, functions);
    return this;
  }

  /** Lets games listen to an event; a later registration would replace the first. */
  tells(...events: string[]): this {
    return this.give(listenable(this.handlers, ...events));
  }

  /** Answers every call of a function in the same way, and gives what it was called with. */
  answers(name: string, answer: Partial<Record<'success' | 'fail', unknown>>): object[] {
    const calls: object[] = [];
    const called = ({ success, fail, ...params }: HostParams) => {
      calls.push(params);
      if ('success' in answer) success(answer.success);
      else fail(answer.fail);
    };
    this.give({ [name]: called });
    return calls;
  }

  emit(event: string, record?: unknown): void {
    this.handlers[event]?.(record);
  }
}
