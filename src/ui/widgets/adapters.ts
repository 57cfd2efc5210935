import type { IUIAdapter } from '../../core/binder';
import type { EditBox, Slider } from '../../engine/ui';

/** The text of an edit box, for two-way bindings. */
export class EditBoxAdapter implements IUIAdapter<string> {
  constructor(private readonly box: EditBox) {}

  getValue(): string {
    return this.box.text;
  }

  setValue(value: string): void {
    this.box.text = value;
  }

  onChange(callback: (value: string) => void): void {
    this.box.node.on('text-changed', callback);
  }
}

/** The position of a slider from 0 to 1, for two-way bindings. */
export class SliderAdapter implements IUIAdapter<number> {
  constructor(private readonly slider: Slider) {}

  getValue(): number {
    return this.slider.progress;
  }

  setValue(value: number): void {
    this.slider.progress = value;
  }

  onChange(callback: (value: number) => void): void {
    this.slider.node.on('slide', callback);
  }
}
