import { storeSearchPaths } from './searchPaths';
import { folderOf, partial, type UnitPaths } from './unitPaths';
import type { NativeFiles } from './updateHost';

/** The list with the folder in front. */
export function searchFirst(folder: string, paths: readonly string[]): string[] {
  return [folder, ...paths.filter((path) => path !== folder)];
}

/** Whether an install was cut off between its first and its last step. */
export function isInstalling(files: NativeFiles, { downloadRoot }: UnitPaths): boolean {
  return files.searchPaths.includes(`${downloadRoot}/`);
}

/**
 * Moves the files of a complete download to their place and answers how many. Until the last one has arrived
 * the download is searched before that place, so the new version is whole at every moment: whatever cuts the
 * move off, the next start finds each file in one place or the other, and calls this again.
 */
export function install(files: NativeFiles, paths: UnitPaths): number {
  const { downloadRoot, searchRoot, staged, versionManifest } = paths;
  const source = `${downloadRoot}/`;
  const others = files.searchPaths.filter((path) => path !== source);
  const finalPaths = searchFirst(`${searchRoot}/`, others);
  useSearchPaths(files, [source, ...finalPaths]);

  files.remove(versionManifest);
  files.remove(partial(versionManifest));
  const entries = files.exists(downloadRoot) ? files.list(downloadRoot) : [];
  const targetOf = (path: string) => `${searchRoot}/${path.slice(source.length)}`;
  makeRoom(files, searchRoot, entries.map(targetOf));
  // The manifest claims the new version, so it comes last.
  const moves = [...entries.filter((path) => path !== staged), ...entries.filter((path) => path === staged)];
  let count = 0;
  for (const path of moves) {
    const target = targetOf(path);
    files.createDirectory(folderOf(target));
    if (path.endsWith('/')) continue;
    files.rename(path, target);
    count++;
  }
  files.remove(downloadRoot);
  useSearchPaths(files, finalPaths);
  return count;
}

/** A file cannot come where a folder of that name lies, nor the reverse; only the old version has such a one. */
function makeRoom(files: NativeFiles, searchRoot: string, targets: readonly string[]): void {
  const old = new Set(files.exists(searchRoot) ? files.list(searchRoot) : []);
  for (const target of targets) {
    const inTheWay = target.endsWith('/') ? target.slice(0, -1) : `${target}/`;
    if (old.has(inTheWay)) files.remove(inTheWay.replace(/\/$/, ''));
  }
}

function useSearchPaths(files: NativeFiles, paths: readonly string[]): void {
  storeSearchPaths(paths);
  files.searchPaths = paths;
}
