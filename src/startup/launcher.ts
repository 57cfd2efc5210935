/*
 * Starts the game with its scene and takes it down with it. `buildLaunchScene` makes the scene,
 * and its `Launcher` opens an application scope, fills it with services, starts the protocol
 * runtime and opens the first screen. Later steps draw on the services registered before them, so
 * the order in `onLoad` matters. Listeners and shortcuts are collected in `disposables`, which
 * `onDestroy` empties along with the services bound to the scene. In between, protocol messages
 * arrive as events and are passed on to their handlers.
 */
import { AudioService } from '../core/audioService';
import { AppConfig } from '../core/config/appConfig';
import { EnvironmentService } from '../core/config/environment';
import { ErrorService } from '../core/errorCapture';
import { EventTrigger } from '../core/events';
import { createApplicationLogger } from '../core/logger';
import { ProgressionService } from '../core/progression';
import {
  beginApplicationScope,
  DisposableStore,
  type ServiceClass,
  type ServiceRegistry,
} from '../core/serviceContainer';
import { Camera, Canvas, Component, Node, type NodeTouch, Scene } from '../engine';
import { PowerChangePresentation } from '../equipment/power/powerChangePresentation';
import { GmShortcuts } from '../features/gm/gmShortcuts';
import type { GmPanelOptions } from '../features/gm/state/gmModel';
import { accountProtocol, showAccountError } from '../net/accountProtocol';
import { HeartbeatService } from '../net/heartbeatService';
import { withoutSecrets } from '../net/netUtil';
import {
  dispatchProtocolMessage,
  disposeProtocolRuntime,
  initializeProtocolRuntime,
} from '../net/protocolRuntime';
import { openInitialRoute } from '../shell/appRouter';
import { AccountRewardPresentation } from '../shell/windows/accountRewards';
import { ProgressionPresentation } from '../ui/guide/progressionPresentation';
import { ViewService } from '../ui/views/viewService';
import { GlobalClickEffect } from '../ui/widgets/globalClickEffect';
import { registerApplicationServices } from './compose';
import { LoginProtoHandler } from './login/gameLogin';
import { createSessionShell } from './session/shell';

const logger = createApplicationLogger('Launcher');

/** These hold on to nodes of the scene, or listen to the session, and end with the scene in this order. */
const ENDING_WITH_SCENE: readonly ServiceClass<{ dispose(): void }>[] = [
  PowerChangePresentation,
  AccountRewardPresentation,
  ProgressionPresentation,
  ProgressionService,
  HeartbeatService,
];

/** Begins the game, at the first start and after every relogin: services, protocol, and the loading screen. */
export class Launcher extends Component {
  /**
   * Null before `onLoad` and after `onDestroy`, which is why the other methods reach it with `?.`.
   */
  private registry: ServiceRegistry | null = null;
  private readonly disposables = new DisposableStore();

  override onLoad(): void {
    const registry = beginApplicationScope();
    this.registry = registry;
    this.clearFrameBuffer();
    // Listens before the protocol runtime is started, so that a message sent during the start
    // already finds its listener.
    this.disposables.add(
      EventTrigger.subscribe(['OnProtoMessage'], (...message) => this.onProtoMessage(...message)),
    );
    registerApplicationServices(registry);
    // Precedes the protocol and the first screen, so that errors in starting them fall within the
    // capture.
    registry.require(ErrorService).initGlobalCapture();
    initializeProtocolRuntime(createSessionShell(registry), new LoginProtoHandler());
    const views = registry.require(ViewService);
    openInitialRoute(views);
    this.offerCommands(views, registry.require(EnvironmentService));
    this.answerTouches(views.getViewLoadingUI().canvas?.node, registry.require(AudioService));
  }

  override onDestroy(): void {
    const { registry } = this;
    // Uses `resolve` with `?.` rather than `require`, so a service that is not there is passed
    // over instead of stopping the teardown.
    for (const service of ENDING_WITH_SCENE) registry?.resolve(service)?.dispose();
    registry?.resolve(ErrorService)?.disposeGlobalCapture();
    this.disposables.dispose();
    disposeProtocolRuntime();
    this.registry = null;
  }

  /** Only while the game is developed. */
  private offerCommands(views: ViewService, environment: EnvironmentService): void {
    if (!environment.isDevelop) return;
    // Passed as a function, so the shortcuts can ask for the present value instead of keeping the
    // one from the start.
    const isDevelop = () => environment.isDevelop;
    const request: GmPanelOptions['request'] = (body) => accountProtocol.request('gm_code', body);
    const shortcuts = new GmShortcuts(views, { isDevelop, request }, showAccountError);
    shortcuts.initialize();
    this.disposables.add(() => shortcuts.dispose());
  }

  /** The ground under everything, where no screen covers it. */
  private clearFrameBuffer(): void {
    const node = new Node('__FrameBufferClearCamera');
    node.addComponent(Camera, { draws: false, clearColor: '#000000' });
    // Index 0 puts the node ahead of its siblings. Without a parent the node is attached to
    // nothing.
    this.node.parent?.insertChild(node, 0);
  }

  /** Every touch is seen and heard, whatever it hits. */
  private answerTouches(canvas: Node | undefined, audio: AudioService): void {
    // A missing canvas costs only the touch effect and its sound; the start itself goes on.
    if (!canvas) {
      logger.warn('注册全局点击音效失败: Canvas 节点不存在');
      return;
    }
    const effect = this.node.addComponent(GlobalClickEffect);
    effect.initialize(canvas);
    const answer = (touch: NodeTouch) => {
      effect.playAt(touch);
      // Playing is not awaited, so a failed sound ends as a warning and never holds up the touch.
      audio.playOneShot('button').catch((error) => logger.warn('播放全局点击音效失败:', error));
    };
    this.disposables.add(canvas.on('touch-start', answer, { capture: true }));
  }

  private onProtoMessage(id: number, body: unknown, errorCode = 0, errorMessage = ''): void {
    // Logs unless the environment is known to be production: with no registry or no environment
    // service the condition holds too. The body is logged only after `withoutSecrets`.
    if (!this.registry?.resolve(EnvironmentService)?.isProduction) {
      const content = withoutSecrets(body as object | undefined);
      logger.info(
        `收到协议, ProtoID: ${id} ErrorCode: ${errorCode} ErrorMessage: ${errorMessage} Body:`,
        content,
      );
    }
    // Runs in every environment, outside the condition above; false means that no handler took the
    // message, and that is logged in production too.
    if (!dispatchProtocolMessage(id, body, errorCode, errorMessage)) {
      logger.warn(`未找到协议处理器, ProtoID: ${id}`);
    }
  }
}

export function buildLaunchScene(): Scene {
  const scene = new Scene(AppConfig.launchSceneName);
  scene.addChild(new Node('UI')).addComponent(Canvas);
  scene.addChild(new Node('Camera')).addComponent(Camera);
  // `addChild` comes before `addComponent`, so the node of the `Launcher` already hangs in the
  // scene, where `clearFrameBuffer` looks for its parent.
  scene.addChild(new Node('Launcher')).addComponent(Launcher);
  return scene;
}
