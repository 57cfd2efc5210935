/*
 * Plays the native app for the hot update, using real files, real fetches and a zip extractor that
 * answers over the bridge. Each change to files, storage or the restart flag goes through
 * `#write`, which counts it and cuts the run off at `lastWrite`; reads are not counted. What must
 * survive a cut lies in the `Device`, so another host built on the same one carries on from what
 * the first left behind. Downloads collect in a ".tmp" file that is renamed at the end, while
 * extraction runs in the background and reports through `zrNativeBridge`.
 */
import { createHash } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, isAbsolute } from 'node:path';
import { join } from 'node:path/posix';
import { unzipSync } from 'fflate';
import { zrNativeBridge } from '../nativeBridge';
import type { Download, DownloadRequest, NativeFiles, UpdateHost } from '../updateHost';
import { ZRZipExtractZipStatus as Status, type ZRZipExtractZipRequest } from '../zip';

/** The device: what outlives the app's process. */
export interface Device {
  /** What was installed from the store, which nobody writes. */
  readonly packageRoot: string;
  readonly writablePath: string;
  readonly storage: Map<string, string>;
}

/**
 * One run of the native app on real files and connections. It can be killed at any of its writes: that one is
 * left half done, and nothing happens afterwards.
 */
export class NodeHost implements UpdateHost, NativeFiles {
  readonly os = 'android';
  readonly files = this;
  readonly writablePath: string;
  searchPaths: readonly string[];
  restarted = false;
  hasExtractor = true;
  writes = 0;
  #extractions = 0;
  readonly #released = new Set<number>();

  constructor(
    private readonly device: Device,
    private readonly lastWrite = Number.POSITIVE_INFINITY,
  ) {
    this.writablePath = device.writablePath;
    // Read once, here: a list stored during this run takes effect only in the next host built on
    // the device, as after a real restart.
    const stored = device.storage.get('ZRHotUpdateSearchPaths');
    this.searchPaths = stored ? JSON.parse(stored) : [`${device.packageRoot}/`];
  }

  /**
   * With `lastWrite` 3, writes 1 and 2 go through, the third is cut short, and later ones are
   * refused. The default of infinity is never reached.
   */
  get isDead(): boolean {
    return this.writes >= this.lastWrite;
  }

  readonly localStorage = {
    getItem: (key: string) => this.device.storage.get(key) ?? null,
    setItem: (key: string, text: string) => this.#write(() => void this.device.storage.set(key, text)),
    removeItem: (key: string) => this.#write(() => void this.device.storage.delete(key)),
  };

  restart(): void {
    this.#write(() => {
      this.restarted = true;
    });
  }

  // ---- files ----

  exists(path: string): boolean {
    return existsSync(this.#find(path));
  }

  /**
   * The 0 for a missing file matters to `#fetch`, which then asks for the whole file.
   */
  size(path: string): number {
    const found = this.#find(path);
    return existsSync(found) ? statSync(found).size : 0;
  }

  async md5(path: string): Promise<string> {
    return createHash('md5').update(this.readBytes(path)).digest('hex');
  }

  readText(path: string): string {
    return this.readBytes(path).toString();
  }

  readBytes(path: string): Buffer {
    return readFileSync(this.#find(path));
  }

  /**
   * A cut leaves the first half: of "abcde" only "ab" is written. The path is used as given,
   * without the search paths.
   */
  writeText(path: string, text: string): void {
    this.#write(
      () => writeFileSync(path, text),
      () => writeFileSync(path, text.slice(0, text.length / 2)),
    );
  }

  createDirectory(path: string): void {
    this.#write(() => void mkdirSync(path, { recursive: true }));
  }

  /**
   * Cut short, this removes only the first entry of a folder, so the rest stays behind. A file or
   * an empty folder has no entries and goes entirely.
   */
  remove(path: string): void {
    const remove = (target: string) => rmSync(target, { recursive: true, force: true });
    this.#write(
      () => remove(path),
      () => remove(this.list(path)[0] ?? path),
    );
  }

  /**
   * Has no half-done form: at the last write the file keeps its old name.
   */
  rename(from: string, to: string): void {
    this.#write(() => renameSync(from, to));
  }

  /**
   * Depth first, each folder ahead of its contents. A missing folder or a plain file gives an
   * empty list.
   */
  list(directory: string): string[] {
    if (!existsSync(directory) || !statSync(directory).isDirectory()) return [];
    return readdirSync(directory, { withFileTypes: true }).flatMap((entry) => {
      const path = join(directory, entry.name);
      return entry.isDirectory() ? [`${path}/`, ...this.list(path)] : [path];
    });
  }

  /**
   * When no search path has the file, the path comes back unchanged, so that `exists` can test it
   * and a read fails on it.
   */
  #find(path: string): string {
    if (isAbsolute(path)) return path;
    if (path.startsWith('@assets/')) return join(this.device.packageRoot, path.slice('@assets/'.length));
    return this.searchPaths.map((root) => join(root, path)).find(existsSync) ?? path;
  }

  /**
   * The count rises before the choice, so the last write already finds the process dead and runs
   * `half`, which by default does nothing. It then throws, so that the caller cannot go on to its
   * next step.
   */
  #write(action: () => void, half: () => void = () => {}): void {
    if (this.isDead) throw new Error('the process has ended');
    this.writes++;
    (this.isDead ? half : action)();
    if (this.isDead) throw new Error('the process ends here');
  }

  // ---- downloads ----

  download({ url, path }: DownloadRequest, onBytes: (bytes: number) => void): Download {
    const aborted = new AbortController();
    const finished = this.#fetch(url, path, onBytes, aborted.signal);
    return { finished, abort: () => aborted.abort() };
  }

  async #fetch(
    url: string,
    path: string,
    onBytes: (bytes: number) => void,
    signal: AbortSignal,
  ): Promise<void> {
    const partial = `${path}.tmp`;
    const from = this.size(partial);
    // With 300 bytes already there, the header asks for "bytes=300-".
    const response = await fetch(url, { signal, headers: from > 0 ? { range: `bytes=${from}-` } : {} });
    // The range starts at or past the end of the file on the server. Once the partial file is gone
    // its size is 0, so the second call sends no range.
    if (response.status === 416) {
      this.remove(partial);
      return this.#fetch(url, path, onBytes, signal);
    }
    if (!response.ok) throw new Error(`${url} answered ${response.status}`);
    // A 200 brings the whole file even if a range was asked for, so old bytes must go before
    // appending. It also creates the file when the body is empty, which the rename needs.
    if (response.status === 200) this.#write(() => writeFileSync(partial, ''));
    for await (const chunk of response.body ?? []) {
      this.#write(() => appendFileSync(partial, chunk));
      onBytes(this.size(partial));
    }
    // Reached only after the whole body has arrived; a failed or aborted download leaves the
    // partial file to be continued.
    this.rename(partial, path);
  }

  // ---- zips, behind the bridge ----

  callStaticMethod(_class: string, _method: string, _signature: string, text: string): string {
    const { function: name, params } = JSON.parse(text);
    if (name === 'isAvailable') return JSON.stringify({ code: this.hasExtractor ? 1 : 102 });
    if (name === 'release') {
      this.#released.add(params.id);
      return JSON.stringify({ code: 1 });
    }
    const entries = unzipSync(readFileSync(params.zip_file_abs_path));
    if (name === 'list') return JSON.stringify({ code: 1, names: Object.keys(entries) });
    // Any name not handled above counts as an extraction. It is not awaited: the caller gets the
    // number first and the progress later.
    const id = ++this.#extractions;
    void this.#extract(id, params, entries);
    return JSON.stringify({ code: 1, id });
  }

  async #extract(id: number, request: ZRZipExtractZipRequest, entries: Record<string, Uint8Array>) {
    const target = request.zip_dest_dir_abs_path;
    const total_bytes = request.zip_uncompressed_bytes;
    let extracted_Bytes = 0;
    const tell = async (status: Status) => {
      // Waiting for a later turn of the event loop lets `callStaticMethod` return the number
      // before the first report bears it, and gives `release` a chance to come in between entries.
      await new Promise(setImmediate);
      zrNativeBridge.onNativeCallBack(
        'onExtractUpdated',
        JSON.stringify({ id, status, total_bytes, extracted_Bytes }),
      );
    };
    try {
      await tell(Status.Start);
      if (request.remove_zip_dest_dir_before_extract) this.remove(target);
      for (const [name, bytes] of Object.entries(entries)) {
        // Asked before each entry; since an entry is written synchronously, none is written once
        // `release` has returned.
        if (this.#released.has(id)) return;
        const path = join(target, name);
        this.#write(() => {
          mkdirSync(dirname(path), { recursive: true });
          writeFileSync(path, bytes);
        });
        extracted_Bytes += bytes.length;
        await tell(Status.Extracting);
      }
      if (request.delete_zip_after_extract) this.remove(request.zip_file_abs_path);
      await tell(Status.Suc);
    } catch {
      await tell(Status.Error);
    }
  }
}
