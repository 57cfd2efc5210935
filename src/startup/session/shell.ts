import type { ServiceRegistry } from '../../core/serviceContainer';
import { initializeDungeonTransport } from '../../modes/dungeon/state/dungeonTransport';
import { initializeMainStageTransport } from '../../modes/stage/state/mainStageTransport';
import type { SessionShell } from '../../net/sessionShell';
import { SdkRewardAdGuard } from '../../platform/rewardAdGuard';
import { SdkService } from '../../platform/sdkService';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { LoginModel } from '../login/loginModel';

/** Ties the protocol of one session to its screens, its login and the platform. */
export function createSessionShell(registry: ServiceRegistry): SessionShell {
  // Of this session: what comes too late must not touch the screens of the next one.
  const views = registry.require(ViewService);
  const sdk = registry.require(SdkService);
  return {
    async openScreen(name) {
      if (!(await views.openUI(ViewKeys[name]))) throw new Error(`${name} did not open.`);
    },
    closeScreen: (name) => views.closeUI(ViewKeys[name]),
    blockNextAutoLogin: (reason) => LoginModel.blockNextAutoLogin(reason),
    clearPendingLogin: () => LoginModel.clearPendingLogin(),
    setUserId: (id) => sdk.setUserId(id),
    isFeedLaunch: (scene) => sdk.hasDouyinFeedAcquisitionLaunch(scene),
    reportFeedSceneReady: (scene) => sdk.reportDouyinFeedSceneReady(scene),
    showRewardAd: (...request) => SdkRewardAdGuard.show(...request),
    transports: [initializeMainStageTransport, initializeDungeonTransport],
  };
}
