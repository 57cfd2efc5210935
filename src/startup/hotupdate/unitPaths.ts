/** Where a unit's files lie, on the content server and on the device. */
export class UnitPaths {
  readonly searchRoot: string;
  /** Holds what is not installed yet. */
  readonly temporaryRoot: string;
  /** Collects the new files of the unit at the paths that they will have below the search root. */
  readonly downloadRoot: string;
  readonly zip: string;
  /** The version that the zip, or the part of it that is there, belongs to. */
  readonly zipVersion: string;
  /** The project manifest of the new version, with what has been fetched of it. */
  readonly journal: string;
  /** The journal while it is written, so that the one before outlives a cut. */
  readonly journalDraft: string;
  /** The same manifest under its final name, once every file of the new version is there. */
  readonly staged: string;
  readonly versionManifest: string;

  constructor(
    readonly name: string,
    private readonly remoteRoot: string,
    searchRoot: string,
  ) {
    this.searchRoot = searchRoot;
    this.temporaryRoot = `${searchRoot}-temp`;
    this.downloadRoot = `${this.temporaryRoot}/${name}`;
    this.zip = `${this.temporaryRoot}/${name}.zip`;
    this.zipVersion = `${this.zip}.version`;
    this.staged = this.download(this.projectManifestName);
    this.journal = `${this.staged}.zr`;
    this.journalDraft = `${this.temporaryRoot}/${name}.journal`;
    this.versionManifest = this.download(`${name}.version.manifest`);
  }

  get projectManifestName(): string {
    return `${this.name}.project.manifest`;
  }

  /** Where the manifest of the present version may lie: updated, within the app, or found by searching. */
  get localManifests(): readonly string[] {
    const name = this.projectManifestName;
    return [`${this.searchRoot}/${name}`, `@assets/${name}`, `data/${name}`];
  }

  download(key: string): string {
    return `${this.downloadRoot}/${key}`;
  }

  url(key: string): string {
    return `${this.remoteRoot}/${key}`;
  }
}

/** An incomplete file of the downloader. */
export const partial = (path: string): string => `${path}.tmp`;
export const folderOf = (path: string): string => path.slice(0, path.lastIndexOf('/'));
