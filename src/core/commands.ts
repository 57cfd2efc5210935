/** Something to do, wrapped so that it can be handed around. */
export abstract class CommandBase<A = void, R = unknown> {
  abstract execute(argument: A): R | Promise<R> | undefined;
}

/** Does its work only when `canExecute`, if there is one, allows it. */
export abstract class SimpleCommand<A = void, R = unknown> extends CommandBase<A, R> {
  canExecute?(argument: A): boolean;
  protected abstract _execute(argument: A): R;

  execute(argument: A): R | undefined {
    return this.canExecute?.(argument) === false ? undefined : this._execute(argument);
  }
}

export abstract class AsyncCommand<A = void, R = unknown> extends CommandBase<A, R> {
  canExecute?(argument: A): boolean;
  protected abstract _execute(argument: A): Promise<R>;

  async execute(argument: A): Promise<R> {
    if (this.canExecute?.(argument) === false) return undefined as R;
    return this._execute(argument);
  }
}

/** Runs its commands one after another, each awaited, and gives their results. */
export class CompositeCommand<A = void> extends CommandBase<A, unknown[]> {
  constructor(private readonly commands: readonly CommandBase<A>[]) {
    super();
  }

  async execute(argument: A): Promise<unknown[]> {
    const results: unknown[] = [];
    for (const command of this.commands) results.push(await command.execute(argument));
    return results;
  }
}

export class CommandDispatcher {
  execute<T>(command: { execute(): T }): T {
    return command.execute();
  }
}
