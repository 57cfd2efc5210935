import { Downloads, type HotUpdateUnitTask } from './downloads';
import { install, isInstalling, searchFirst } from './install';
import { InstalledVersion, NOTHING } from './installedVersion';
import { zrLogger } from './logger';
import {
  type HotUpdateProjectManifest,
  type HotUpdateVersionManifest,
  isSameList,
  parseProjectManifest,
  parseVersionManifest,
} from './manifests';
import { ZRObserverSystem } from './observerSystem';
import { PendingUpdate } from './pendingUpdate';
import { storeSearchPaths } from './searchPaths';
import { ZRHotUpdateInstanceState as State, ZRHotUpdateInstanceEnum, ZRHotUpdateType } from './states';
import type { HotUpdateUnitOptions } from './transferMeter';
import { folderOf, partial, UnitPaths } from './unitPaths';
import type { Download, UpdateHost } from './updateHost';
import { type ZRZipExtractZipProgress, ZRZipExtractZipStatus, ZRZipExtractZipTaskEvent, zrZip } from './zip';

export interface HotUpdateObserver {
  /** Called at every state, also at one that lasts. */
  onZRHotUpdateInstanceCallBack?(unit: ZRHotUpdateInstance): void;
}

export interface HotUpdateUnit {
  readonly name: string;
  /** Address below which the unit's files lie on the content server. */
  readonly remoteRoot: string;
  /** Folder into which they are installed. */
  readonly searchRoot: string;
  readonly options: HotUpdateUnitOptions;
}

/** What a check has found. */
interface NewVersion {
  readonly announced: HotUpdateVersionManifest;
  /** Of an incremental update; a full one is a zip. */
  readonly journal: HotUpdateProjectManifest | null;
  /** All of it was fetched before, but never installed. */
  readonly staged: boolean;
}

const BUSY = [State.CheckUpdateInProgress, State.HotUpdateDownloading, State.HotUpdateExtracting];

/**
 * A set of files with a version of its own. It finds out whether the content server has another version,
 * fetches what differs and installs it once all of it is there and whole. Outcomes arrive as states.
 */
export class ZRHotUpdateInstance extends ZRObserverSystem<HotUpdateObserver> {
  readonly name: string;
  zipExtractTotalBytes = 0;
  zipExtractedBytes = 0;
  readonly #host: UpdateHost;
  readonly #paths: UnitPaths;
  readonly #installed: InstalledVersion;
  readonly #pending: PendingUpdate;
  readonly #options: HotUpdateUnitOptions;
  #state = State.Idle;
  #destroyed = false;
  #local = NOTHING;
  #found: NewVersion | null = null;
  #downloads: Downloads;
  #manifestDownload: Download | null = null;
  #extraction: number | null = null;

  constructor({ name, remoteRoot, searchRoot, options }: HotUpdateUnit, host: UpdateHost) {
    super();
    this.name = name;
    this.#host = host;
    this.#paths = new UnitPaths(name, remoteRoot, searchRoot);
    this.#installed = new InstalledVersion(host.files, this.#paths);
    this.#pending = new PendingUpdate(host.files, this.#paths);
    this.#options = options;
    this.#downloads = this.#planned([]);
  }

  get state(): State {
    return this.#state;
  }

  get totalBytes(): number {
    return this.#downloads.totalBytes;
  }

  get downloadedBytes(): number {
    return this.#downloads.downloadedBytes;
  }

  get totalFiles(): number {
    return this.#downloads.totalFiles;
  }

  get downloadSucFiles(): number {
    return this.#downloads.finishedFiles;
  }

  /** Those that are still to come among them. */
  get downloadFailedFiles(): number {
    return this.totalFiles - this.downloadSucFiles;
  }

  get downloadSpeedInSecond(): number {
    return this.#downloads.meter.speed;
  }

  get downloadRemainTimeInSecond(): number {
    return this.#downloads.meter.remaining;
  }

  get isDestroyed(): boolean {
    return this.#destroyed;
  }

  checkUpdate(type?: ZRHotUpdateType): void {
    if (!this.#isBusy) void this.#check(type);
  }

  /** Fetches and installs what the last check has found. */
  hotUpdate(): void {
    if (!this.#isBusy) void this.#update();
  }

  /** Looks at each file that runs: if one is damaged, the next check takes none of them for granted. */
  examine(): Promise<void> {
    return this.#installed.examine();
  }

  /** Ends the unit for good; what was fetched stays for the next one of its name. */
  destroy(): void {
    this.#destroyed = true;
    this.unregisterAll();
    this.#manifestDownload?.abort();
    this.#downloads.abort();
    this.#pending.release();
    this.#stopExtraction();
    this.#reset();
    this.#state = State.Idle;
  }

  get #isBusy(): boolean {
    return this.#destroyed || BUSY.includes(this.#state);
  }

  #tell(state: State): void {
    if (this.#destroyed) return;
    this.#state = state;
    for (const observer of this.observers) observer.onZRHotUpdateInstanceCallBack?.(this);
  }

  #reset(): void {
    this.#local = NOTHING;
    this.#found = null;
    this.#downloads = this.#planned([]);
    this.zipExtractTotalBytes = 0;
    this.zipExtractedBytes = 0;
  }

  // ---- check ----

  async #check(requested?: ZRHotUpdateType): Promise<void> {
    this.#reset();
    this.#tell(State.CheckUpdateInProgress);
    const { files } = this.#host;
    const paths = this.#paths;
    // What it means when the present step fails.
    let failure = State.CheckUpdateFailedParseLocalProjectManifestError;
    try {
      if (isInstalling(files, paths)) {
        install(files, paths);
        await this.examine();
        if (this.#destroyed) return;
      }
      this.#local = this.#installed.read();

      failure = State.CheckUpdateFailedParseRemoteVersionManifestError;
      await this.#fetchManifest(paths.url(`${this.name}.version.manifest`), paths.versionManifest);
      if (this.#destroyed) return;
      const text = files.readText(paths.versionManifest);
      files.remove(paths.versionManifest);
      const announced = parseVersionManifest(text);
      if (announced.version === this.#local.version) return this.#endUpToDate();

      const type = this.#choose(requested);
      const staged = await this.#pending.isComplete(announced, this.#local);
      let journal: HotUpdateProjectManifest | null = null;
      if (type === ZRHotUpdateType.Full) {
        if (!staged) this.#pending.prepareZip(announced);
      } else if (!staged) {
        journal = await this.#pending.readJournal(announced);
        if (!journal) {
          failure = State.CheckUpdateFailedDownloadRemoteProjectManifestError;
          this.#pending.discard();
          await this.#fetchProjectManifest(paths.journal);
          if (this.#destroyed) return;
          failure = State.CheckUpdateFailedParseRemoteProjectManifestError;
          const manifest = parseProjectManifest(files.readText(paths.journal));
          journal = this.#pending.beginJournal(manifest, this.#local);
          if (!journal) return this.#endUpToDate();
        }
      }
      this.#found = { announced, journal, staged };
      this.#downloads = this.#planned(this.#tasks(this.#found));
    } catch (error) {
      if (this.#destroyed) return;
      zrLogger.warn(this.name, State[failure], error);
      return this.#tell(failure);
    }
    this.#tell(State.CheckUpdateSucNewVersionFound);
  }

  #endUpToDate(): void {
    this.#local = NOTHING;
    this.#tell(State.CheckUpdateSucAlreadyUpToDate);
  }

  #choose(requested?: ZRHotUpdateType): ZRHotUpdateType {
    if (!zrZip.isAvailable) return ZRHotUpdateType.Incremental;
    return requested ?? (this.#local.version === '' ? ZRHotUpdateType.Full : ZRHotUpdateType.Incremental);
  }

  #fetchProjectManifest(path: string): Promise<void> {
    return this.#fetchManifest(this.#paths.url(this.#paths.projectManifestName), path);
  }

  async #fetchManifest(url: string, path: string): Promise<void> {
    const { files } = this.#host;
    files.createDirectory(folderOf(path));
    // Half of an older one must not be continued.
    files.remove(path);
    files.remove(partial(path));
    this.#manifestDownload = this.#host.download({ id: path, url, path }, () => {});
    await this.#manifestDownload.finished;
    this.#manifestDownload = null;
  }

  #planned(tasks: readonly HotUpdateUnitTask[]): Downloads {
    return new Downloads(this.#host, tasks, this.#options);
  }

  #tasks({ announced, journal, staged }: NewVersion): HotUpdateUnitTask[] {
    if (staged) return [];
    if (journal) return this.#pending.fileTasks(journal, this.#local);
    return [this.#pending.zipTask(this.#paths.url(`${this.name}.zip`), announced.zip_file_bytes)];
  }

  // ---- update ----

  async #update(): Promise<void> {
    this.#tell(State.HotUpdateDownloading);
    let done = false;
    try {
      done = await this.#fetchAndInstall();
    } catch (error) {
      if (!this.#destroyed) zrLogger.error(this.name, error);
    }
    this.#tell(done ? State.HotUpdateSuc : State.HotUpdateFailed);
  }

  async #fetchAndInstall(): Promise<boolean> {
    const found = this.#found;
    if (!found) throw new Error('there is no new version to fetch');
    let complete = await this.#fetch(found);
    if (!complete && found.journal && !this.#destroyed) {
      const journal = await this.#renewJournal(found.journal);
      if (journal) complete = await this.#fetch({ ...found, journal });
    }
    if (!complete || this.#destroyed) return false;
    if (!found.staged && !found.journal) await this.#unpack(found.announced);
    if (this.#destroyed) return false;
    this.#install();
    this.#found = null;
    return true;
  }

  #fetch(found: NewVersion): Promise<boolean> {
    this.#downloads = this.#planned(this.#tasks(found));
    return this.#downloads.run(
      async ({ identifier }) =>
        found.journal
          ? this.#pending.acceptFile(identifier, found.journal)
          : this.#pending.acceptZip(found.announced.zip_file_bytes),
      () => this.#tell(State.HotUpdateDownloading),
    );
  }

  /** Files that cannot be had may be the fault of a damaged journal, which would ask for them for ever. */
  async #renewJournal(journal: HotUpdateProjectManifest): Promise<HotUpdateProjectManifest | null> {
    const { journalDraft } = this.#paths;
    await this.#fetchProjectManifest(journalDraft);
    if (this.#destroyed) return null;
    const manifest = parseProjectManifest(this.#host.files.readText(journalDraft));
    if (manifest.version !== journal.version || isSameList(manifest, journal)) return null;
    this.#pending.discard();
    return this.#pending.beginJournal(manifest, this.#local);
  }

  /** A zip that cannot be unpacked, or holds other files than it says, is of no use to a later run. */
  async #unpack(announced: HotUpdateVersionManifest): Promise<void> {
    this.zipExtractTotalBytes = 0;
    this.zipExtractedBytes = 0;
    this.#tell(State.HotUpdateExtracting);
    try {
      await this.#extract(announced);
      await this.#pending.acceptUnpacked(announced);
    } catch (error) {
      if (!this.#destroyed) this.#pending.discard();
      throw error;
    }
  }

  async #extract({ zip_uncompressed_bytes }: HotUpdateVersionManifest): Promise<void> {
    try {
      await new Promise<void>((resolve, reject) => {
        const follow = (progress: ZRZipExtractZipProgress) => {
          if (progress.id !== this.#extraction) return;
          this.zipExtractTotalBytes = progress.total_bytes ?? 0;
          this.zipExtractedBytes = progress.extracted_Bytes ?? 0;
          const tooLarge = zip_uncompressed_bytes > 0 && this.zipExtractedBytes > zip_uncompressed_bytes;
          if (tooLarge) reject(new Error('the zip holds more than was announced'));
          else if (progress.status === ZRZipExtractZipStatus.Suc) resolve();
          else if (progress.status >= ZRZipExtractZipStatus.Cancelled) reject(new Error('not extracted'));
          else this.#tell(State.HotUpdateExtracting);
        };
        zrZip.on(ZRZipExtractZipTaskEvent.onExtractUpdated, follow, this);
        this.#extraction = zrZip.createExtractTask({
          zip_file_abs_path: this.#paths.zip,
          zip_dest_dir_abs_path: this.#paths.downloadRoot,
          zip_uncompressed_bytes,
          remove_zip_dest_dir_before_extract: true,
          delete_zip_after_extract: true,
        });
      });
    } finally {
      this.#stopExtraction();
    }
  }

  #stopExtraction(): void {
    zrZip.offTarget(this);
    if (this.#extraction !== null) zrZip.release(this.#extraction);
    this.#extraction = null;
  }

  #install(): void {
    const { files } = this.#host;
    const { journal, staged, searchRoot } = this.#paths;
    if (files.exists(journal)) files.rename(journal, staged);
    if (this.name === ZRHotUpdateInstanceEnum.BuildIn) {
      // The running scripts belong to the old files, which are replaced at the restart.
      storeSearchPaths(searchFirst(`${searchRoot}/`, files.searchPaths));
    } else {
      install(files, this.#paths);
    }
  }
}
