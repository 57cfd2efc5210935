import { Observable } from '../../core/observable';
import { Context } from '../../core/serviceContainer';
import { BagCapacityPresenter } from '../../shell/items/bagCapacityPresenter';
import { followCalmly } from '../../ui/views/followCalmly';
import type { ViewBase } from '../../ui/views/viewBase';
import { ViewService } from '../../ui/views/viewService';

/** Claims rewards for a window of the mailbox, one claim at a time. A full bag asks the player what to do. */
export class MailClaim {
  private readonly running = new Observable(false);
  private readonly bag: BagCapacityPresenter;

  constructor(
    private readonly view: ViewBase,
    /** Closes what lies over the way to the bag. */
    leave: () => Promise<unknown>,
  ) {
    this.bag = new BagCapacityPresenter(Context.getService(ViewService)!, leave);
    view.own(() => this.bag.dispose());
  }

  get isRunning(): boolean {
    return this.running.value;
  }

  /** Told at once, and again when the server takes its time or has answered at last. */
  onRunning(render: (running: boolean) => void): void {
    followCalmly(this.view, this.running, (running) => running, render);
  }

  async run(claim: () => Promise<void>): Promise<void> {
    this.running.value = true;
    try {
      await claim();
    } catch (error) {
      this.bag.report(error);
    } finally {
      this.running.value = false;
    }
  }
}
