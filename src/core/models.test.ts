/*
 * Checks that a view model gets the model its decorator names in time to read it, and that
 * feedback outlives missing or throwing services. The second case keeps one model and one logger
 * while services appear around them.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createApplicationLogger, LoggerService } from './logger';
import { BindModel, BindViewModel, ModelBase, ViewModelBase, viewModelClassOf } from './models';
import { Context } from './serviceContainer';
import { ToastPort } from './servicePorts';

afterEach(() => {
  Context.beginSceneScope();
  vi.restoreAllMocks();
});

class LampModel extends ModelBase {
  readonly oil = 3;
}

@BindModel(LampModel)
class LampViewModel extends ViewModelBase<LampModel> {
  readonly label: string;
  constructor() {
    super();
    // `super()` has already made the model here, so its `oil` of 3 gives '3 油'.
    this.label = `${this.model.oil} 油`;
  }
}

@BindViewModel(LampViewModel)
class LampView {}

it('makes the declared model before the view model reads it', () => {
  const ViewModel = viewModelClassOf(new LampView())!;
  expect(ViewModel).toBe(LampViewModel);
  expect(new LampViewModel().label).toBe('3 油');
  // Without a decorator there is no model to make, and the error names the class.
  expect(() => new (class Bare extends ViewModelBase {})()).toThrow('Bare');
});

it('shows toasts and writes lines when the services are there, and carries on when they are not', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Both are made before any service is registered, yet reach the later ones.
  const model = new LampModel();
  const log = createApplicationLogger('Lamp');
  model.showToast('灯灭了');
  log.warn('flickers', 1);
  expect(warn.mock.calls).toEqual([['[Lamp] flickers', 1]]);

  const shown: unknown[] = [];
  class Toasts extends ToastPort {
    override showToast(toast: { message: string }): void {
      shown.push(toast);
      throw new Error('no canvas');
    }
  }
  Context.getContainer().register(new Toasts());
  Context.getContainer().register(new LoggerService());
  // An empty message returns before the port is asked, so `shown` gets one entry, not two.
  model.showToast('');
  model.showToast('灯灭了');
  expect(shown).toEqual([{ message: '灯灭了' }]);
  expect(warn).toHaveBeenLastCalledWith('[ModelBase]', 'showToast failed:', expect.any(Error));

  vi.spyOn(LoggerService.prototype, 'warn').mockImplementation(() => {
    throw new Error('log full');
  });
  // When the service itself throws, the line still reaches the console.
  log.warn('flickers', 2);
  expect(warn).toHaveBeenLastCalledWith('[Lamp] flickers', 2);
});
