import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import { RuntimeSession } from '../../core/sessionEpoch';
import { HeartbeatService } from '../../net/heartbeatService';
import { WebSocketService } from '../../net/webSocketService';
import { SdkRewardAdGuard } from '../../platform/rewardAdGuard';
import { LoginModel } from '../login/loginModel';

const logger = createApplicationLogger('SessionResetCoordinator');

/** Everything that ends with a player's session, in the order in which it ends. */
const STEPS: readonly (readonly [name: string, end: (reason: string) => void])[] = [
  ['heartbeat', () => Context.getService(HeartbeatService)?.stop()],
  ['websocket', (reason) => Context.getService(WebSocketService)?.resetSession(reason)],
  ['protocol-state', () => EventTrigger.dispatch(GameEvent.SessionReset)],
  ['login-payload', () => LoginModel.clearPendingLogin()],
  ['sdk-reward-guard', () => SdkRewardAdGuard.resetRuntimeState()],
];

export class SessionResetCoordinator {
  /**
   * Ends the session and gives the number of the next. Nothing is awaited, so that no message of the old session
   * comes in between; a step that fails does not keep the others from running.
   */
  static reset(reason: string): number {
    // First of all: what began before is overtaken while the steps run.
    const epoch = RuntimeSession.beginReset(reason);
    for (const [name, end] of STEPS) {
      try {
        end(reason);
      } catch (error) {
        logger.warn(`重置步骤失败: ${name}`, error);
      }
    }
    logger.info(`业务会话已重置: epoch=${epoch}, reason=${reason}`);
    return epoch;
  }
}
