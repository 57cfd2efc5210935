/*
 * Describes two pieces of startup work as loading resources, each with a name, a weight and a
 * loader that runs when it is called. One loads the shared bundles and prepares texts and
 * progression, the other warms up the login screen. A loader reports failure by rejecting.
 */
import { GameError } from '../../base/gameError';
import { BundleName } from '../../core/config/constants';
import { createApplicationLogger } from '../../core/logger';
import { ProgressionService } from '../../core/progression';
import { sentenceOf } from '../../core/sentenceOf';
import { Context } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { LocalizationService } from '../../core/text/localization';
import { text } from '../../core/text/text';
import { assets } from '../../engine/assets';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { LoadingResource } from './loadingModel';

const logger = createApplicationLogger('LoadingModel');

/**
 * Logs the original error and throws a GameError that names the bundle and carries the reason as a
 * sentence.
 */
async function loadBundle(bundle: string): Promise<void> {
  try {
    await assets.loadBundle(bundle);
    logger.info(`${bundle} Bundle加载成功`);
  } catch (error) {
    logger.error(`加载${bundle} Bundle失败:`, error);
    throw new GameError(text('loading_bundle_error', { bundle, error: sentenceOf(error) }));
  }
}

/** What every screen needs. The game can do without the texts of the rules, but not without its gates. */
export const startupBundles = (): LoadingResource => ({
  id: 'startup_bundles',
  name: text('login_resources'),
  weight: 3,
  async loader() {
    // Both bundles load side by side, and one failure rejects the loader before the services below
    // are touched.
    await Promise.all([loadBundle(BundleName.Config), loadBundle(BundleName.UI)]);
    try {
      await Context.getService(LocalizationService)?.init();
    } catch (error) {
      logger.warn('Rule table load failed', error);
    }
    // Outside the try, so a failure here fails the whole resource.
    await Context.getService(ProgressionService)?.initialize();
  },
});

export const loginScreen = (): LoadingResource => ({
  id: 'startup_critical_warmup',
  name: text('login_preload'),
  weight: 2,
  async loader() {
    const screens = Context.getService(ScreensPort);
    // Without the port no login screen could be opened, so this throws instead of skipping like
    // the optional services above.
    if (!screens) throw new GameError(text('login_view_service_missing'));
    await screens.preloadUI([ViewKeys.LoginView], 2);
  },
});
