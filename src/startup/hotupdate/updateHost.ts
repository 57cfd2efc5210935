import { getNativeHost, type NativeHost } from '../../core/config/runtimePlatform';

/**
 * The files of the native app. A relative path is looked up through the search paths, which also decide what
 * the page itself loads. The app applies the list that it finds in the local storage before it loads the
 * first script.
 */
export interface NativeFiles {
  /** The folder in which the app may write, ending in "/". */
  readonly writablePath: string;
  /** Folders in which relative paths are looked up, the first hit wins; each ends in "/" and may be missing. */
  searchPaths: readonly string[];
  /** Whether a file or folder is there. */
  exists(path: string): boolean;
  /** In bytes; 0 when there is no such file. */
  size(path: string): number;
  md5(path: string): Promise<string>;
  readText(path: string): string;
  writeText(path: string, text: string): void;
  /** With its parents. */
  createDirectory(path: string): void;
  /** A file, or a folder with all that is in it. What is missing already is no error. */
  remove(path: string): void;
  /** Replaces a file of that name. */
  rename(from: string, to: string): void;
  /** Everything below a folder by its full path; that of a folder ends in "/". */
  list(directory: string): string[];
}

export interface DownloadRequest {
  readonly id: string;
  readonly url: string;
  /** Until the file is complete it lies at this path with ".tmp" behind it, and is continued from there. */
  readonly path: string;
}

export interface Download {
  readonly finished: Promise<void>;
  /** Ends it; nothing more is written. */
  abort(): void;
}

/** What the hot update needs of the native app. */
export interface UpdateHost {
  readonly files: NativeFiles;
  /** Tells as it goes how many bytes of the file are there. */
  download(request: DownloadRequest, onBytes: (bytes: number) => void): Download;
  /** Starts the program again, from the files that the search paths lead to. */
  restart(): void;
}

/** Nothing in a browser or a mini-game, where the host itself delivers new versions. */
export function getUpdateHost(): UpdateHost | null {
  const host = getNativeHost() as (NativeHost & Partial<UpdateHost>) | undefined;
  return host?.files?.writablePath ? (host as UpdateHost) : null;
}

export function requireUpdateHost(): UpdateHost {
  const host = getUpdateHost();
  if (!host) throw new Error('the native app offers no files');
  return host;
}
