import type { Observable } from './observable';

/** One widget seen as a value; `onChange` tells what the user did. */
export interface IUIAdapter<T> {
  getValue(): T;
  setValue(value: T): void;
  onChange(callback: (value: T) => void): void;
}

/** Ties an observable value to a widget. The returned functions end the binding. */
export class Binder {
  static bind<T>(observable: Observable<T>, adapter: IUIAdapter<T>): () => void {
    return Binder.follow(observable, adapter, (value) => adapter.setValue(value));
  }

  static bindTwoWay<T>(observable: Observable<T>, adapter: IUIAdapter<T>): () => void {
    let active = true;
    const stop = Binder.follow(observable, adapter, (value) => {
      if (adapter.getValue() !== value) adapter.setValue(value);
    });
    adapter.onChange((value) => {
      if (active && observable.value !== value) observable.value = value;
    });
    return () => {
      active = false;
      stop();
    };
  }

  private static follow<T>(
    observable: Observable<T>,
    adapter: IUIAdapter<T>,
    write: (value: T) => void,
  ): () => void {
    let active = true;
    const listener = (value: T) => {
      if (active) write(value);
    };
    if (adapter.getValue() !== observable.value) adapter.setValue(observable.value);
    observable.on(listener);
    return () => {
      active = false;
      observable.off(listener);
    };
  }
}
