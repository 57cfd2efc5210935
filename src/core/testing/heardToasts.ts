import { ToastPort } from '../servicePorts';

/** Remembers what the player was told in passing. */
export class HeardToasts extends ToastPort {
  readonly shown: string[] = [];

  showToast({ message }: { message: string }): void {
    this.shown.push(message);
  }
}
