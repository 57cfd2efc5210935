import type { HotUpdateUnitTask } from './downloads';
import {
  ProjectManifestAssetUpdateState as Asset,
  assetOf,
  changedPaths,
  type HotUpdateProjectManifest,
  type HotUpdateVersionManifest,
  isWhole,
  type ManifestAsset,
  parseProjectManifest,
} from './manifests';
import { folderOf, partial, type UnitPaths } from './unitPaths';
import type { NativeFiles } from './updateHost';

/**
 * What the device has already of a version that is not installed yet. It outlives the app, and only ever serves
 * the version that it was begun for.
 */
export class PendingUpdate {
  #released = false;

  constructor(
    private readonly files: NativeFiles,
    private readonly paths: UnitPaths,
  ) {}

  /** Whether all of it is there, still whole, and only waits to be installed. */
  async isComplete({ version }: HotUpdateVersionManifest, local: HotUpdateProjectManifest): Promise<boolean> {
    const { staged, zipVersion } = this.paths;
    // What a zip brings proves nothing until all of it was unpacked and checked.
    if (!this.files.exists(staged) || this.files.exists(zipVersion)) return false;
    const manifest = this.#read(staged);
    if (manifest?.version !== version) return false;
    for (const key of changedPaths(manifest, local)) {
      if (!(await this.#isWhole(this.paths.download(key), manifest.assets[key]!))) return false;
    }
    return true;
  }

  /** Leaves the files to the unit that comes next; checks that are under way end without a trace. */
  release(): void {
    this.#released = true;
  }

  discard(): void {
    const { downloadRoot, zip, zipVersion } = this.paths;
    for (const path of [downloadRoot, zip, partial(zip), zipVersion]) this.files.remove(path);
  }

  // ---- changed files one by one ----

  /** The manifest with what has been fetched of it, if that was begun for the announced version. */
  async readJournal({ version }: HotUpdateVersionManifest): Promise<HotUpdateProjectManifest | null> {
    const journal = this.files.exists(this.paths.journal) ? this.#read(this.paths.journal) : null;
    const begun = Object.values(journal?.assets ?? {}).some((asset) => asset.state !== undefined);
    if (!begun || journal?.version !== version) return null;
    for (const [key, asset] of Object.entries(journal.assets)) {
      if (asset.state !== Asset.Suc) continue;
      if (!(await this.#isWhole(this.paths.download(key), asset))) asset.state = Asset.Idle;
    }
    return journal;
  }

  /** Marks what is to be fetched; nothing when every file is as it was. */
  beginJournal(
    { version, assets }: HotUpdateProjectManifest,
    local: HotUpdateProjectManifest,
  ): HotUpdateProjectManifest | null {
    const plain = Object.entries(assets).map(([key, { size, md5 }]) => [key, { size, md5 }] as const);
    const journal = { version, assets: Object.fromEntries<ManifestAsset>(plain) };
    const changed = changedPaths(journal, local);
    if (changed.length === 0) {
      this.discard();
      return null;
    }
    for (const key of changed) journal.assets[key]!.state = Asset.Idle;
    this.files.createDirectory(this.paths.downloadRoot);
    this.#writeJournal(journal);
    return journal;
  }

  fileTasks(journal: HotUpdateProjectManifest, local: HotUpdateProjectManifest): HotUpdateUnitTask[] {
    return changedPaths(journal, local).map((key) => {
      const { size, state } = journal.assets[key]!;
      return {
        identifier: key,
        requestURL: this.paths.url(key),
        storagePath: this.paths.download(key),
        bytes: size,
        finished: state === Asset.Suc,
      };
    });
  }

  /** Remembers a file that has arrived, unless it is another than the manifest describes. */
  async acceptFile(key: string, journal: HotUpdateProjectManifest): Promise<boolean> {
    const asset = assetOf(journal, key)!;
    if (!(await this.#isWhole(this.paths.download(key), asset))) return false;
    asset.state = Asset.Suc;
    this.#writeJournal(journal);
    return true;
  }

  // ---- the whole unit as a zip ----

  /** Makes room for the zip, unless it is there already, or a part of it. */
  prepareZip({ version, zip_file_bytes }: HotUpdateVersionManifest): void {
    const { zip, zipVersion } = this.paths;
    const begun = this.files.exists(zipVersion) && this.files.readText(zipVersion) === version;
    if (begun && (!this.files.exists(zip) || this.acceptZip(zip_file_bytes))) return;
    this.discard();
    this.files.createDirectory(folderOf(zipVersion));
    this.files.writeText(zipVersion, version);
  }

  zipTask(url: string, announcedBytes: number): HotUpdateUnitTask {
    const { zip } = this.paths;
    const finished = this.files.exists(zip);
    const bytes = finished ? this.files.size(zip) : announcedBytes;
    return { identifier: zip, requestURL: url, storagePath: zip, bytes, finished };
  }

  /** Some servers do not tell the length. */
  acceptZip(announcedBytes: number): boolean {
    return announcedBytes === 0 || this.files.size(this.paths.zip) === announcedBytes;
  }

  /** Holds what was unpacked against the manifest that came in the zip, and throws when they differ. */
  async acceptUnpacked({ version }: HotUpdateVersionManifest): Promise<void> {
    const { downloadRoot, journal, staged, zipVersion } = this.paths;
    const manifest = parseProjectManifest(this.files.readText(journal));
    if (manifest.version !== version) throw new Error(`the zip holds version ${manifest.version}`);
    this.files.remove(staged);
    const found = this.files.list(downloadRoot).filter((path) => !path.endsWith('/') && path !== journal);
    for (const path of found) {
      const asset = assetOf(manifest, path.slice(downloadRoot.length + 1));
      if (!asset || !(await this.#isWhole(path, asset))) throw new Error(`the zip holds a wrong ${path}`);
    }
    if (found.length < Object.keys(manifest.assets).length) throw new Error('the zip lacks files');
    this.files.remove(zipVersion);
  }

  #read(path: string): HotUpdateProjectManifest | null {
    try {
      return parseProjectManifest(this.files.readText(path));
    } catch {
      return null;
    }
  }

  /** In two steps, so that the one before outlives a cut. */
  #writeJournal(journal: HotUpdateProjectManifest): void {
    this.files.writeText(this.paths.journalDraft, JSON.stringify(journal));
    this.files.rename(this.paths.journalDraft, this.paths.journal);
  }

  async #isWhole(path: string, asset: ManifestAsset): Promise<boolean> {
    const whole = await isWhole(this.files, path, asset);
    if (this.#released) throw new Error('the unit has ended');
    return whole;
  }
}
