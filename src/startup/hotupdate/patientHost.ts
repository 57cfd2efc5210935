import { wallTimers } from '../../base/wallTimers';
import type { Download, DownloadRequest, NativeFiles, UpdateHost } from './updateHost';

/** So many seconds a request may go on without any progress. */
const PATIENCE = 30;
/** And so many once the server has left one without an answer, until something comes again. */
const PATIENCE_AFTER_SILENCE = 5;

/** The server holds the connection and sends nothing. */
export class SilentServerError extends Error {
  constructor(url: string) {
    super(`no answer from ${url}`);
    this.name = 'SilentServerError';
  }
}

/** The native app, but none of its downloads waits for ever. */
export class PatientHost implements UpdateHost {
  readonly files: NativeFiles;
  #patience = PATIENCE;

  constructor(private readonly host: UpdateHost) {
    this.files = host.files;
  }

  restart(): void {
    this.host.restart();
  }

  download(request: DownloadRequest, onBytes: (bytes: number) => void): Download {
    let waited = 0;
    const download = this.host.download(request, (bytes) => {
      waited = 0;
      this.#patience = PATIENCE;
      onBytes(bytes);
    });
    const finished = new Promise<void>((resolve, reject) => {
      // Second by second: a phone that slept meanwhile has not waited.
      const stop = wallTimers.every(1000, () => {
        waited++;
        if (waited < this.#patience) return;
        stop();
        this.#patience = PATIENCE_AFTER_SILENCE;
        download.abort();
        reject(new SilentServerError(request.url));
      });
      download.finished.finally(stop).then(resolve, reject);
    });
    return { finished, abort: () => download.abort() };
  }
}
