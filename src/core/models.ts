import { LoggerService } from './logger';
import { Owner } from './owner';
import { Context } from './serviceContainer';
import { showToast } from './servicePorts';

/** What models and view models share: short feedback to the player and tagged log lines. */
abstract class Feedback extends Owner {
  showToast(message: string | null | undefined): void {
    if (!message) return;
    try {
      showToast(message);
    } catch (error) {
      this.logWarn('ModelBase', 'showToast failed:', error);
    }
  }

  logDebug(tag: string, ...details: unknown[]): void {
    Context.getService(LoggerService)?.debug(tag, ...details);
  }

  logInfo(tag: string, ...details: unknown[]): void {
    Context.getService(LoggerService)?.info(tag, ...details);
  }

  logWarn(tag: string, ...details: unknown[]): void {
    Context.getService(LoggerService)?.warn(tag, ...details);
  }

  logError(tag: string, ...details: unknown[]): void {
    Context.getService(LoggerService)?.error(tag, ...details);
  }
}

/** Talks to services and publishes its state as observables. */
export abstract class ModelBase extends Feedback {}

/** For view models that ask nothing of any service. */
export class NoModel extends ModelBase {}

type Constructor<T extends object> = new () => T;

/**
 * Projects its model's state into what a screen shows. The model stands ready in the constructor of the
 * subclass: name its type as the type parameter, never by declaring the field again, which would empty it.
 */
export abstract class ViewModelBase<M extends object = object> extends Feedback {
  static __modelCtor?: Constructor<object>;
  readonly model: M;

  constructor() {
    super();
    const Model = new.target.__modelCtor;
    if (!Model) throw new Error(`[ViewModelBase] ${new.target.name} names no model, see BindModel`);
    this.model = new Model() as M;
  }

  /** Ends what it follows and owns, then its model. */
  override dispose(): void {
    super.dispose();
    (this.model as { dispose?(): void }).dispose?.();
  }
}

/** Names the model class of a view model. */
export function BindModel<M extends object>(Model: Constructor<M>) {
  return (ViewModel: abstract new (...args: never[]) => ViewModelBase<M>): void => {
    (ViewModel as unknown as typeof ViewModelBase).__modelCtor = Model;
  };
}

interface BoundView {
  __vmCtor?: Constructor<ViewModelBase>;
}

/** Names the view model class of a view. */
export function BindViewModel(ViewModel: Constructor<ViewModelBase>) {
  return (View: abstract new (...args: never[]) => object): void => {
    (View as BoundView).__vmCtor = ViewModel;
  };
}

/** The class that `BindViewModel` named for the class of this view, or for one of its bases. */
export function viewModelClassOf(view: object): Constructor<ViewModelBase> | undefined {
  return (view.constructor as BoundView).__vmCtor;
}
