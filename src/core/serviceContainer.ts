/** A service class, as lookups take it; abstract bases may be asked for as well. */
export type ServiceClass<T extends object = object> = abstract new (...args: never[]) => T;

const CLEAN_UP = ['dispose', 'onDestroy', 'destroy'] as const;

/** Calls the one clean-up operation a service has; a failure stays here. */
function disposeService(service: object): void {
  const owner = service as Partial<Record<(typeof CLEAN_UP)[number], () => void>>;
  const step = CLEAN_UP.find((name) => typeof owner[name] === 'function');
  if (!step) return;
  try {
    owner[step]!();
  } catch (error) {
    console.warn('[ServiceContainer] 服务销毁失败:', service.constructor.name, error);
  }
}

/** The services of one scope in registration order, which is both lookup and disposal order. */
export class ServiceContainer {
  readonly #services = new Set<object>();

  /** A second instance of the very same class takes over: the first is disposed at once. */
  register(service: object): void {
    if (this.#services.has(service)) return;
    for (const present of this.#services) {
      if (present.constructor !== service.constructor) continue;
      this.#services.delete(present);
      disposeService(present);
      break;
    }
    this.#services.add(service);
  }

  /** The first service that is an instance of the class or of a subclass of it. */
  resolve<T extends object>(type: ServiceClass<T>): T | null {
    for (const service of this.#services) {
      if (service instanceof type) return service;
    }
    return null;
  }

  unregister(service: object): void {
    this.#services.delete(service);
  }

  dispose(): void {
    const services = [...this.#services];
    // Emptied first, so that no clean-up step finds a service that is already gone.
    this.#services.clear();
    for (const service of services) disposeService(service);
  }
}

/** The way to a service from anywhere: ask at the moment of use and cope with its absence. */
export class Context {
  private static container = new ServiceContainer();

  static getService<T extends object>(type: ServiceClass<T>): T | null {
    return Context.container.resolve(type);
  }

  static getContainer(): ServiceContainer {
    return Context.container;
  }

  /** Replaces the scope; the services of the old one are disposed while lookups already answer from the new. */
  static beginSceneScope(): ServiceContainer {
    const previous = Context.container;
    const next = new ServiceContainer();
    Context.container = next;
    previous.dispose();
    return next;
  }
}

/** The writable side of one scope, for start-up. It stays with its container after the next scope began. */
export class ServiceRegistry {
  readonly container: ServiceContainer;

  constructor(container: ServiceContainer) {
    this.container = container;
  }

  register<T extends object>(service: T): T {
    this.container.register(service);
    return service;
  }

  resolve<T extends object>(type: ServiceClass<T>): T | null {
    return this.container.resolve(type);
  }

  require<T extends object>(type: ServiceClass<T>): T {
    const service = this.resolve(type);
    if (!service) throw new Error(`[ServiceRegistry] Missing service: ${type.name}`);
    return service;
  }
}

export function beginApplicationScope(): ServiceRegistry {
  return new ServiceRegistry(Context.beginSceneScope());
}

/** Collects clean-up actions and runs them once, the last added first. */
export class DisposableStore {
  private actions: (() => void)[] = [];
  private disposed = false;

  /** Runs the action at once when the store is already disposed: nothing added late may leak. */
  add<T extends () => void>(action: T): T {
    if (this.disposed) action();
    else this.actions.push(action);
    return action;
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    for (const action of this.actions.splice(0).reverse()) {
      try {
        action();
      } catch (error) {
        console.warn('[DisposableStore] dispose failed', error);
      }
    }
  }
}
