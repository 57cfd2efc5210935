import { Downloads, type HotUpdateUnitTask } from './downloads';
import { install, isInstalling, searchFirst } from './install';
import { zrLogger } from './logger';
import {
  assetOf,
  changedPaths,
  type HotUpdateProjectManifest,
  type HotUpdateVersionManifest,
  type ManifestAsset,
  ProjectManifestAssetUpdateState,
  parseProjectManifest,
  parseVersionManifest,
} from './manifests';
import { ZRObserverSystem } from './observerSystem';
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
  readonly type: ZRHotUpdateType;
  /** Of an incremental update. */
  readonly journal: HotUpdateProjectManifest | null;
  /** All of it was fetched before, but never installed. */
  readonly staged: boolean;
}

const NOTHING: HotUpdateProjectManifest = { version: '', assets: {} };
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

  /** Ends the unit for good; what was fetched stays for the next one of its name. */
  destroy(): void {
    this.#destroyed = true;
    this.unregisterAll();
    this.#manifestDownload?.abort();
    this.#downloads.abort();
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
      if (isInstalling(files, paths)) install(files, paths);
      this.#local = this.#readLocalManifest();

      failure = State.CheckUpdateFailedParseRemoteVersionManifestError;
      await this.#fetchManifest(paths.url(`${this.name}.version.manifest`), paths.versionManifest);
      if (this.#destroyed) return;
      const text = files.readText(paths.versionManifest);
      files.remove(paths.versionManifest);
      const announced = parseVersionManifest(text);
      if (announced.version === this.#local.version) return this.#endUpToDate();

      const type = this.#choose(requested);
      const staged = this.#isStaged(announced);
      let journal: HotUpdateProjectManifest | null = null;
      if (staged) {
        zrLogger.debug(this.name, `version ${announced.version} is there and waits for its installation`);
      } else if (type === ZRHotUpdateType.Full) {
        this.#prepareZip(announced);
      } else {
        journal = this.#readJournal(announced);
        if (!journal) {
          failure = State.CheckUpdateFailedDownloadRemoteProjectManifestError;
          this.#discard();
          await this.#fetchManifest(paths.url(paths.projectManifestName), paths.journal);
          if (this.#destroyed) return;
          failure = State.CheckUpdateFailedParseRemoteProjectManifestError;
          journal = this.#beginJournal(parseProjectManifest(files.readText(paths.journal)));
          if (!journal) return this.#endUpToDate();
        }
      }
      this.#found = { announced, type, journal, staged };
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

  #readLocalManifest(): HotUpdateProjectManifest {
    const { files } = this.#host;
    for (const path of this.#paths.localManifests) {
      const text = files.exists(path) ? files.readText(path) : '';
      if (text === '') continue;
      const manifest = parseProjectManifest(text);
      zrLogger.debug(this.name, `检查更新：尝试从路径 ${path} 获取 project.manifest 信息：成功`);
      return manifest;
    }
    return NOTHING;
  }

  #choose(requested?: ZRHotUpdateType): ZRHotUpdateType {
    if (!zrZip.isAvailable) return ZRHotUpdateType.Incremental;
    return requested ?? (this.#local.version === '' ? ZRHotUpdateType.Full : ZRHotUpdateType.Incremental);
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

  // ---- what there is of the new version ----

  /** The manifest gets its final name last of all; in a zip that is still being unpacked it proves nothing. */
  #isStaged({ version }: HotUpdateVersionManifest): boolean {
    const { files } = this.#host;
    const { staged, zipVersion } = this.#paths;
    return (
      files.exists(staged) &&
      !files.exists(zipVersion) &&
      parseProjectManifest(files.readText(staged)).version === version
    );
  }

  /** Keeps a zip that an earlier run has fetched, or a part of it, if it is of the announced version. */
  #prepareZip({ version, zip_file_bytes }: HotUpdateVersionManifest): void {
    const { files } = this.#host;
    const { zip, zipVersion } = this.#paths;
    const begun = files.exists(zipVersion) && files.readText(zipVersion) === version;
    const wrong = files.exists(zip) && zip_file_bytes > 0 && files.size(zip) !== zip_file_bytes;
    if (begun && !wrong) return;
    this.#discard();
    files.createDirectory(folderOf(zipVersion));
    files.writeText(zipVersion, version);
  }

  /** Nothing unless it was begun for that version. */
  #readJournal({ version }: HotUpdateVersionManifest): HotUpdateProjectManifest | null {
    const { files } = this.#host;
    if (!files.exists(this.#paths.journal)) return null;
    try {
      const journal = parseProjectManifest(files.readText(this.#paths.journal));
      const begun = Object.values(journal.assets).some((asset) => asset.state !== undefined);
      return begun && journal.version === version ? journal : null;
    } catch {
      return null;
    }
  }

  /** Marks what is to be fetched; nothing when every file is as it was. */
  #beginJournal({ version, assets }: HotUpdateProjectManifest): HotUpdateProjectManifest | null {
    const plain = Object.entries(assets).map(([key, { size, md5 }]) => [key, { size, md5 }] as const);
    const journal = { version, assets: Object.fromEntries<ManifestAsset>(plain) };
    const changed = changedPaths(journal, this.#local);
    for (const key of changed) journal.assets[key]!.state = ProjectManifestAssetUpdateState.Idle;
    if (changed.length > 0) this.#writeJournal(journal);
    else this.#discard();
    return changed.length > 0 ? journal : null;
  }

  #writeJournal(journal: HotUpdateProjectManifest): void {
    const { files } = this.#host;
    files.writeText(this.#paths.journalDraft, JSON.stringify(journal));
    files.rename(this.#paths.journalDraft, this.#paths.journal);
  }

  #discard(): void {
    const { downloadRoot, zip, zipVersion } = this.#paths;
    for (const path of [downloadRoot, zip, partial(zip), zipVersion]) this.#host.files.remove(path);
  }

  #planned(tasks: readonly HotUpdateUnitTask[]): Downloads {
    return new Downloads(this.#host, tasks, this.#options);
  }

  #tasks({ announced, journal, staged }: NewVersion): HotUpdateUnitTask[] {
    const { files } = this.#host;
    const paths = this.#paths;
    if (staged) return [];
    if (!journal) {
      const { zip } = paths;
      const finished = files.exists(zip);
      const bytes = finished ? files.size(zip) : announced.zip_file_bytes;
      return [
        { identifier: zip, requestURL: paths.url(`${this.name}.zip`), storagePath: zip, bytes, finished },
      ];
    }
    return changedPaths(journal, this.#local).flatMap((key) => {
      const { size, state } = journal.assets[key]!;
      if (state === undefined) return [];
      const storagePath = paths.download(key);
      const finished =
        state === ProjectManifestAssetUpdateState.Suc &&
        files.exists(storagePath) &&
        files.size(storagePath) === size;
      return [{ identifier: key, requestURL: paths.url(key), storagePath, bytes: size, finished }];
    });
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
    this.#downloads = this.#planned(this.#tasks(found));
    const complete = await this.#downloads.run(
      (task) => this.#accept(task, found),
      () => this.#tell(State.HotUpdateDownloading),
    );
    if (!complete || this.#destroyed) return false;
    if (!found.staged && !found.journal) await this.#unpack(found.announced);
    if (this.#destroyed) return false;
    this.#install();
    this.#found = null;
    return true;
  }

  async #accept(task: HotUpdateUnitTask, { announced, journal }: NewVersion): Promise<boolean> {
    if (!journal) {
      const { zip_file_bytes } = announced;
      return zip_file_bytes === 0 || this.#host.files.size(task.storagePath) === zip_file_bytes;
    }
    const asset = assetOf(journal, task.identifier)!;
    if (!(await this.#isWhole(task.storagePath, asset))) return false;
    if (this.#destroyed) return true;
    asset.state = ProjectManifestAssetUpdateState.Suc;
    this.#writeJournal(journal);
    return true;
  }

  async #isWhole(path: string, { size, md5 }: ManifestAsset): Promise<boolean> {
    const { files } = this.#host;
    return files.size(path) === size && (await files.md5(path)) === md5.toLowerCase();
  }

  /** A zip that cannot be unpacked, or holds other files than it says, is of no use to a later run. */
  async #unpack(announced: HotUpdateVersionManifest): Promise<void> {
    this.zipExtractTotalBytes = 0;
    this.zipExtractedBytes = 0;
    this.#tell(State.HotUpdateExtracting);
    try {
      await this.#extract(announced);
      await this.#checkExtracted(announced);
    } catch (error) {
      if (!this.#destroyed) this.#discard();
      throw error;
    }
    this.#host.files.remove(this.#paths.zipVersion);
  }

  async #extract({ zip_uncompressed_bytes }: HotUpdateVersionManifest): Promise<void> {
    try {
      await new Promise<void>((resolve, reject) => {
        const follow = (progress: ZRZipExtractZipProgress) => {
          if (progress.id !== this.#extraction) return;
          this.zipExtractTotalBytes = progress.total_bytes ?? 0;
          this.zipExtractedBytes = progress.extracted_Bytes ?? 0;
          if (progress.status === ZRZipExtractZipStatus.Suc) resolve();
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

  /** Holds what was unpacked against the manifest that came in the zip. */
  async #checkExtracted({ version }: HotUpdateVersionManifest): Promise<void> {
    const { files } = this.#host;
    const { downloadRoot, journal, staged } = this.#paths;
    const manifest = parseProjectManifest(files.readText(journal));
    if (manifest.version !== version) throw new Error(`the zip holds version ${manifest.version}`);
    files.remove(staged);
    const found = files.list(downloadRoot).filter((path) => !path.endsWith('/') && path !== journal);
    for (const path of found) {
      const asset = assetOf(manifest, path.slice(downloadRoot.length + 1));
      if (!asset || !(await this.#isWhole(path, asset))) throw new Error(`the zip holds a wrong ${path}`);
      if (this.#destroyed) return;
    }
    if (found.length < Object.keys(manifest.assets).length) throw new Error('the zip lacks files');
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
