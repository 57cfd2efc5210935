import { staysInside } from './manifests';
import { ZRNativeBridgeResponseCode, zrNativeBridge } from './nativeBridge';
import { ZRObserverSystem } from './observerSystem';

export enum ZRZipExtractZipStatus {
  Idle,
  Start,
  Extracting,
  Suc,
  Cancelled,
  Error,
}

export enum ZRZipExtractZipTaskEvent {
  onExtractUpdated = 'onExtractUpdated',
}

export interface ZRZipExtractZipRequest {
  readonly zip_file_abs_path: string;
  readonly zip_dest_dir_abs_path: string;
  readonly zip_uncompressed_bytes: number;
  readonly remove_zip_dest_dir_before_extract: boolean;
  readonly delete_zip_after_extract: boolean;
}

export interface ZRZipExtractZipProgress {
  readonly id: number;
  readonly status: ZRZipExtractZipStatus;
  readonly total_bytes?: number;
  readonly extracted_Bytes?: number;
}

/** Unpacks zips on the native side, which reports back as it goes. */
class ZRZip extends ZRObserverSystem {
  constructor() {
    super();
    const event = ZRZipExtractZipTaskEvent.onExtractUpdated;
    zrNativeBridge.on<ZRZipExtractZipProgress>(event, (progress) => this.emit(event, progress), this);
  }

  get isAvailable(): boolean {
    return this.#call('isAvailable').code === ZRNativeBridgeResponseCode.Suc;
  }

  /** Refuses a zip with an entry that would be written elsewhere, before anything of it is unpacked. */
  createExtractTask(request: ZRZipExtractZipRequest): number {
    const { names } = this.#require('list', { zip_file_abs_path: request.zip_file_abs_path });
    if (!Array.isArray(names)) throw new Error('the entries of the zip are unknown');
    for (const name of names) {
      if (!staysInside(String(name).replace(/\/$/, ''))) throw new Error(`unsafe path "${name}" in a zip`);
    }
    const { id } = this.#require('extract', request);
    if (typeof id !== 'number') throw new Error('the extraction has no number');
    return id;
  }

  /** Ends the task as well: once this has returned, nothing more of it is written. */
  release(id: number): void {
    this.#call('release', { id });
  }

  #require(name: string, params: object) {
    const answer = this.#call(name, params);
    if (answer.code !== ZRNativeBridgeResponseCode.Suc) throw new Error(`zip ${name}: ${answer.msg}`);
    return answer;
  }

  #call(name: string, params: object = {}) {
    return zrNativeBridge.syncCall({ module: 'zip', function: name, params });
  }
}

export const zrZip = new ZRZip();
