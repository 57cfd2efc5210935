import { vi } from 'vitest';
import { HotUpdateService } from '../hotUpdateService';
import { type Device, NodeHost } from './nodeHost';

/** The folder on the device in which updates lie. */
export const STORAGE = 'update-storage';

/** Starts the app and lets it update itself; with a number of writes, it is killed at the last of them. */
export async function startApp(device: Device, packageUrl: string, lastWrite?: number) {
  const host = new NodeHost(device, lastWrite);
  vi.stubGlobal('nativeHost', host);
  vi.stubGlobal('localStorage', host.localStorage);
  const service = new HotUpdateService();
  let error: unknown;
  try {
    service.init({ packageUrl, storageDirectoryName: STORAGE, enableLog: false });
    const { needRestart } = await service.checkAndUpdate();
    if (needRestart) service.restartGame();
  } catch (thrown) {
    error = thrown;
  }
  service.dispose();
  return { host, error };
}
