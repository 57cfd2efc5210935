/*
 * Fills the service registry of a launch from one ordered list of steps. What a step returns is
 * registered before the next one runs, so each can require the services above it. A service
 * further down, as SdkService is for the gateway client, is reached through a function that looks
 * it up when called. The last three steps need the most in place: they start the platform, report
 * roles on one channel and put the reconnect overlay into its layer.
 */
import { AudioService } from '../core/audioService';
import { AppConfig, type AppConfiguration } from '../core/config/appConfig';
import { BundleName } from '../core/config/constants';
import { EnvironmentService, RuntimeEnvironment } from '../core/config/environment';
import { DeviceService } from '../core/deviceService';
import { ErrorService } from '../core/errorCapture';
import { GamePrefService } from '../core/gamePref';
import { JsonReader } from '../core/jsonReader';
import { LoggerService } from '../core/logger';
import { ProgressionService } from '../core/progression';
import { RedDotService } from '../core/redDots';
import type { ServiceRegistry } from '../core/serviceContainer';
import { TableReaderService } from '../core/tableReader';
import { LocalizationService } from '../core/text/localization';
import { game } from '../engine';
import { JsonAsset } from '../engine/assets';
import { PowerChangePresentation } from '../equipment/power/powerChangePresentation';
import { accountProtocol, showAccountError } from '../net/accountProtocol';
import { ClientApiService } from '../net/gateway/clientApiService';
import { HeartbeatService } from '../net/heartbeatService';
import { HttpService } from '../net/http/httpService';
import { ProtobufService } from '../net/protobufService';
import { type ConnectionOptions, WebSocketService } from '../net/webSocketService';
import { CorvaneRoleReportService } from '../platform/corvaneRoleReport';
import { InterstitialAdService } from '../platform/interstitialAdService';
import { createSdkConfig } from '../platform/sdkConfig';
import { SdkService } from '../platform/sdkService';
import { TapTapShareService } from '../platform/tapTapShare';
import { PlayerPrefService } from '../player/playerPref';
import { ItemDetailService } from '../shell/items/itemDetail';
import { readItemPresentation } from '../shell/items/itemPresentation';
import { AccountRewardPresentation } from '../shell/windows/accountRewards';
import { ProgressionPresentation } from '../ui/guide/progressionPresentation';
import { ReConnectViewUI } from '../ui/views/reconnectView';
import { CustomViewLoadingUI } from '../ui/views/viewLoading';
import { ViewService } from '../ui/views/viewService';
import { ViewType } from '../ui/views/viewTypes';
import { loadResource } from '../ui/widgets/resUtil';
import { RichToast } from '../ui/widgets/richToast';
import { ToastService } from '../ui/widgets/toastService';
import { UICommonService } from '../ui/widgets/uiCommonService';
import { HotUpdateService } from './hotupdate/hotUpdateService';
import '../ui/views/sharedPrefabs';
import { endByPlatform } from './login/loginSteps';
import { SeletServerModel } from './login/seletServerModel';
import { registerScreens } from './screens';
import { GameLifecycleService } from './session/gameLifecycle';
import { StartupService } from './startupService';

/** Makes one service; a step that gives none only acts on those before it. */
type Step = (registry: ServiceRegistry, config: AppConfiguration, connection: Connection) => object | void;

/** Where the sockets of a session lead, for tests and the gallery. */
type Connection = Partial<ConnectionOptions>;

/**
 * Every application service, in the order in which they are made, found and one day disposed. Each finds
 * what it is made with above itself.
 */
const STEPS: readonly Step[] = [
  () => new LoggerService(),
  () => new ProtobufService(),
  (_registry, _config, connection) => new WebSocketService(connection),
  () => new HttpService(),
  () => new RedDotService(),
  (registry) =>
    new ViewService({ ViewLoadingUIClass: CustomViewLoadingUI, logger: registry.require(LoggerService) }),
  () => new ToastService(RichToast),
  (registry) =>
    new TableReaderService({
      TableReaderClass: JsonReader,
      bundleName: BundleName.Config,
      pathPrefix: '',
      logger: registry.require(LoggerService),
    }),
  () => new PlayerPrefService(),
  (registry) =>
    new ProgressionService(
      registry.require(TableReaderService),
      (group, step) => accountProtocol.request('guide_step_finish', { group, step }),
      showAccountError,
    ),
  (registry) =>
    new ProgressionPresentation(registry.require(ViewService), registry.require(ProgressionService)),
  () => new UICommonService(readItemPresentation),
  (registry) => new ItemDetailService(registry.require(ViewService)),
  (registry) => new AccountRewardPresentation(registry.require(ViewService)),
  (registry) => new PowerChangePresentation(registry.require(ViewService)),
  () => new GamePrefService(),
  () => new AudioService({ bundleName: BundleName.Audio, pathPrefix: '' }),
  () => new DeviceService(),
  (_registry, { production, loginMode }) =>
    new EnvironmentService({
      environment: production ? RuntimeEnvironment.Production : RuntimeEnvironment.Develop,
      loginMode,
    }),
  (_registry, { launchSceneName }) => new GameLifecycleService({ launchSceneName }, game),
  () => new HeartbeatService(game.events),
  () => new ErrorService(),
  (_registry, { sdk }) => new TapTapShareService(sdk.tapTapShare),
  () => new HotUpdateService(),
  () => new InterstitialAdService(),
  (registry) =>
    new LocalizationService({
      // Wrapped in a function, so the rules are read when LocalizationService calls for them,
      // through the table reader registered above.
      loadRules: () => registry.require(TableReaderService).read('base_rule'),
      // Hands on the parsed content and not the asset around it. If the load rejects, the
      // rejection goes to the caller.
      loadTable: async (path) => (await loadResource(path, JsonAsset)).json,
    }),
  (registry, { gateway }) => new ClientApiService(gateway, () => registry.resolve(SdkService)),
  (_registry, { hotUpdate }) =>
    new StartupService({
      hotUpdatePackageUrl: hotUpdate.packageUrl,
      hotUpdateCacheDirectory: hotUpdate.cacheDirectory,
    }),
  (_registry, { sdk }) => new SdkService({ ...createSdkConfig(sdk), onSessionInvalidated: endByPlatform }),
  initializeSdk,
  reportRoles,
  showReconnecting,
];

/** Nobody waits for it here: whatever needs the platform does so itself, and tries again after a failure. */
function initializeSdk(registry: ServiceRegistry): void {
  // Found now: the session may end before the platform answers.
  const logger = registry.require(LoggerService);
  // The promise is not awaited, so the later steps run while the platform is still starting. Its
  // rejection becomes a warning and does not end the registration; without the catch it would be
  // an unhandled rejection.
  registry
    .require(SdkService)
    .init()
    .catch((error) => logger.warn('Launcher', 'SdkService init failed', error));
}

/** Only the publisher's channel wants to know. */
function reportRoles(registry: ServiceRegistry): CorvaneRoleReportService | undefined {
  // This step has to stand below the one that makes SdkService. The platform is asked once for
  // each scope; on another channel the step gives undefined, and nothing is registered for it.
  const sdk = registry.require(SdkService);
  if (!sdk.isCorvanePlatform()) return undefined;
  // A function and not a value: the target server may be unknown while the services are made, and
  // may be another by the time of a report. Each call reads it anew.
  const currentServer = () => {
    const server = SeletServerModel.getTargetLoginServer();
    // Without a target server the result is id 0 with an empty name, so the caller gets both
    // fields in either case.
    return { serverId: server?.id ?? 0, serverName: server?.name ?? '' };
  };
  return new CorvaneRoleReportService(
    sdk,
    registry.require(PlayerPrefService),
    registry.require(WebSocketService),
    currentServer,
  );
}

/** Lies above everything else, and belongs to the connection. */
function showReconnecting(registry: ServiceRegistry): void {
  // Both this service and the socket service used below must have been registered by earlier
  // steps; `require` is called on each.
  const views = registry.require(ViewService);
  const { canvas } = views.getViewLoadingUI();
  // Without a canvas there is nothing to build the overlay on. The step then ends without an
  // error, and the socket service gets no reconnect view from here.
  if (!canvas) return;
  const overlay = new ReConnectViewUI(canvas);
  // The overlay is built with the canvas of the loading view but hangs in the reconnect layer. It
  // is handed to the socket service only afterwards, so it already has its place when that service
  // first uses it.
  views.getLayerNode(ViewType.RECONNECT).addChild(overlay.node);
  registry.require(WebSocketService).setReconnectView(overlay);
}

/** Fills the scope of a launch. A service that refuses its configuration ends it there, with its error. */
export function registerApplicationServices(
  registry: ServiceRegistry,
  config: AppConfiguration = AppConfig,
  connection: Connection = {},
): void {
  // Runs before the first step, so the screens are registered by the time a service could open
  // one. It is called again for each new scope, as after a relogin.
  registerScreens();
  for (const step of STEPS) {
    // An error leaves the loop at once: what was registered stays in the registry, and the later
    // steps do not run. When ClientApiService refuses its gateway settings, for example,
    // LocalizationService can be found, but no SdkService has been made and no overlay added.
    const service = step(registry, config, connection);
    // Registered straight away and not gathered for the end, because the very next step may
    // require it. Steps such as initializeSdk return nothing and are passed over.
    if (service) registry.register(service);
  }
}
