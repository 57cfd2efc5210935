import { createApplicationLogger } from '../../core/logger';
import { safeStorage } from '../../core/safeStorage';
import type { NativeFiles } from './updateHost';

const KEY = 'ZRHotUpdateSearchPaths';
const logger = createApplicationLogger('HotUpdateService');

/** The app applies them at its next start. */
export function storeSearchPaths(paths: readonly string[]): void {
  safeStorage.setItem(KEY, JSON.stringify(paths));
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
    } else if (paths.length > 0) {
      files.searchPaths = paths;
      logger.info('已恢复搜索路径:', paths);
    }
  } catch (error) {
    logger.warn('恢复搜索路径失败:', error);
  }
}
