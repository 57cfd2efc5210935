export type Handlers = Record<string, ((record?: unknown) => unknown) | undefined>;

/** The functions with which a host lets its games listen to events; what is registered shows in the record. */
export function listenable(handlers: Handlers, ...events: readonly string[]): Record<string, unknown> {
  const functions: Record<string, unknown> = {};
  for (const event of events) {
    functions[`on${event}`] = (handler: Handlers[string]) => {
      handlers[event] = handler;
    };
    functions[`off${event}`] = (handler: Handlers[string]) => {
      if (handlers[event] === handler) delete handlers[event];
    };
  }
  return functions;
}
