import { EnvironmentService } from '../../core/config/environment';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import type { game } from '../../engine';
import { SessionResetCoordinator } from './sessionReset';

/** What happens to the whole program. */
type Program = Pick<typeof game, 'loadScene' | 'restart' | 'end'>;

const logger = createApplicationLogger('GameLifecycleService');

/** The two ways out of a session: back to the login, or out of the game. */
export class GameLifecycleService {
  /** The first request of a burst acts; the others find it done. */
  private restarting = false;
  private readonly stopListening: () => void;

  constructor(
    private readonly config: { readonly launchSceneName: string },
    private readonly program: Program,
  ) {
    this.stopListening = EventTrigger.subscribe([GameEvent.ReloginRequested], (request) =>
      this.relogin(request?.reason ?? 'relogin requested'),
    );
  }

  relogin(reason = 'relogin'): void {
    if (this.restarting) return;
    this.restarting = true;
    const environment = Context.getService(EnvironmentService)?.environment ?? 'unknown';
    logger.info(`重新登录: env=${environment}, reason=${reason}`);
    SessionResetCoordinator.reset(reason);
    this.reloadLaunchScene(reason);
  }

  exitGame(): void {
    if (this.restarting) return;
    this.restarting = true;
    SessionResetCoordinator.reset('exit game');
    this.program.end();
  }

  dispose(): void {
    this.stopListening();
  }

  /** The scene opens a scope of its own, in which the player begins at the login again. */
  private reloadLaunchScene(reason: string): void {
    const accepted = this.program.loadScene(this.config.launchSceneName, (error) => {
      if (error) {
        logger.warn(`启动场景重载失败: ${reason}`, error);
        this.restartProgram(`${reason}: load scene failed`);
        return;
      }
      this.restarting = false;
      logger.info('已回到登录流程');
    });
    if (accepted) return;
    logger.warn(`启动场景重载请求被拒绝: ${reason}`);
    this.restartProgram(`${reason}: load scene rejected`);
  }

  private restartProgram(reason: string): void {
    try {
      this.program.restart();
    } catch (error) {
      // The player can ask once more.
      this.restarting = false;
      logger.warn(`game.restart failed: ${reason}`, error);
    }
  }
}
