type Handler = (...args: never[]) => unknown;
type Registration = (handler: Handler) => void;

/**
 * Handlers registered with a host, whose functions go by the pair "on" and "off" with the event's name. The host
 * itself is looked up each time.
 */
export class HostListeners {
  private readonly handlers = new Map<string, Handler>();

  constructor(private readonly host: () => object | null | undefined) {}

  has(event: string): boolean {
    return this.handlers.has(event);
  }

  /** One handler an event. False when the host does not know the event; a failure of the host passes through. */
  on(event: string, handler: Handler): boolean {
    if (this.has(event)) return true;
    const register = this.find(`on${event}`);
    if (!register) return false;
    this.handlers.set(event, handler);
    try {
      register(handler);
    } catch (error) {
      this.off(event);
      throw error;
    }
    return true;
  }

  off(event: string, onError: (error: unknown) => void = () => {}): void {
    const handler = this.handlers.get(event);
    if (!handler) return;
    this.handlers.delete(event);
    try {
      this.find(`off${event}`)?.(handler);
    } catch (error) {
      onError(error);
    }
  }

  dispose(onError?: (error: unknown) => void): void {
    for (const event of [...this.handlers.keys()]) this.off(event, onError);
  }

  private find(name: string): Registration | undefined {
    const host = this.host() as Record<string, Registration | undefined> | null | undefined;
    return host?.[name]?.bind(host);
  }
}
