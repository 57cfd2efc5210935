import { messageOf } from '../base/messageOf';
import { safeStorage } from '../core/safeStorage';

/** Names the script for which the page was loaded anew, until that has come. */
const KEY = 'reloaded_for_script';

/** Only when the server has the script by now: a page that is loaded too early would lose it again. */
async function mayReload(error: unknown): Promise<boolean> {
  const [address] = /https?:\S+/.exec(messageOf(error)) ?? [];
  if (!address || safeStorage.getItem(KEY)) return false;
  const answer = await fetch(address).catch(() => null);
  if (!answer?.ok) return false;
  safeStorage.setItem(KEY, address);
  // Where nothing can be stored, the next page would not know of this one.
  return safeStorage.getItem(KEY) !== null;
}

/**
 * Once a request for a script has failed, Firefox never asks for it again in the same page. So the page is loaded anew
 * when that happens for the second time; as long as there is no main screen, nothing is lost by it.
 */
export function reloadingWhenLost<T>(load: () => Promise<T>): () => Promise<T> {
  let failed = false;
  return async () => {
    try {
      const script = await load();
      safeStorage.removeItem(KEY);
      return script;
    } catch (error) {
      if (failed && (await mayReload(error))) location.reload();
      failed = true;
      throw error;
    }
  };
}
