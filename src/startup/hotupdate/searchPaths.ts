import { createApplicationLogger } from '../../core/logger';
import { safeStorage } from '../../core/safeStorage';
import type { UnitPaths } from './unitPaths';
import type { NativeFiles } from './updateHost';

const KEY = 'ZRHotUpdateSearchPaths';
const logger = createApplicationLogger('HotUpdateService');

/** The app applies them at its next start. Throws when the device does not keep them. */
export function storeSearchPaths(paths: readonly string[]): void {
  const text = JSON.stringify(paths);
  safeStorage.setItem(KEY, text);
  if (safeStorage.getItem(KEY) !== text) throw new Error('the search paths could not be stored');
}

/** Goes on with the search paths of the last update, unless they lead out of the storage directory. */
export function restoreSearchPaths(files: NativeFiles, storageDirectory: string): void {
  try {
    const text = safeStorage.getItem(KEY);
    if (!text) return;
    const paths: unknown = JSON.parse(text);
    const home = `${storageDirectory.replace(/\/+$/, '')}/`;
    const isAllowed = (path: unknown): path is string =>
      typeof path === 'string' &&
      !path.includes('..') &&
      (!path.startsWith(files.writablePath) || path.startsWith(home));
    if (!Array.isArray(paths) || !paths.every(isAllowed)) {
      safeStorage.removeItem(KEY);
      // The app has followed the list already, and the next one is made from what it follows.
      files.searchPaths = files.searchPaths.filter(isAllowed);
    } else if (paths.length > 0) {
      files.searchPaths = paths;
      logger.info('已恢复搜索路径:', paths);
    }
  } catch (error) {
    logger.warn('恢复搜索路径失败:', error);
  }
}

/**
 * Removes updates that no search path leads to, with what was fetched on top of them. The app runs without them, so
 * they may not count as its version, nor mix with the next one.
 */
export function removeLostUpdates(files: NativeFiles, { searchRoot, temporaryRoot }: UnitPaths): void {
  if (files.searchPaths.includes(`${searchRoot}/`) || !files.exists(searchRoot)) return;
  logger.warn('搜索路径已丢失，重新获取更新');
  files.remove(temporaryRoot);
  files.remove(searchRoot);
}
