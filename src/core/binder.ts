import type { Undo } from '../base/undo';
import type { Observable } from './observable';

/** One widget seen as a value; `onChange` tells what the user did. */
export interface IUIAdapter<T> {
  getValue(): T;
  setValue(value: T): void;
  onChange(callback: (value: T) => void): void;
}

/** Ties an observable value to a widget, which shows it from the start. */
export class Binder {
  static bind<T>(observable: Observable<T>, adapter: IUIAdapter<T>): Undo {
    showIn(adapter, observable.value);
    return observable.on((value) => adapter.setValue(value));
  }

  static bindTwoWay<T>(observable: Observable<T>, adapter: IUIAdapter<T>): Undo {
    let active = true;
    showIn(adapter, observable.value);
    const stop = observable.on((value) => showIn(adapter, value));
    adapter.onChange((value) => {
      if (active && observable.value !== value) observable.value = value;
    });
    return () => {
      active = false;
      stop();
    };
  }
}

/** Without an echo: a widget that shows the value already is left alone. */
function showIn<T>(adapter: IUIAdapter<T>, value: T): void {
  if (adapter.getValue() !== value) adapter.setValue(value);
}
