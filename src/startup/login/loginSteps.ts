import { isRecord } from '../../base/checks';
import { GameError } from '../../base/gameError';
import { EnvironmentService } from '../../core/config/environment';
import { detectPlatform, SdkPlatform } from '../../core/config/runtimePlatform';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import type { GatewayLoginRequest, GatewayNotice } from '../../net/gateway/gatewayTypes';
import { SdkService } from '../../platform/sdkService';
import { SdkComplianceCode, type SdkLoginResult } from '../../platform/sdkTypes';
import { ViewKeys } from '../../ui/views/viewKeys';
import { StartupService } from '../startupService';
import { type LoginAttempt, LoginModel } from './loginModel';
import { SeletServerModel } from './seletServerModel';

export interface LoginRun {
  readonly model: LoginModel;
  readonly attempt: LoginAttempt;
  /** Only a login that the platform remembers counts. */
  readonly silent: boolean;
  /** Throws when the attempt was overtaken; asked after every wait. */
  readonly check: () => void;
  readonly showAgeRestriction: () => void;
}

/**
 * One login from the button to the game server. True when the ticket was sent or the player chooses a server;
 * false when it ended without a failure that is worth a message.
 */
export async function runLogin(run: LoginRun): Promise<boolean> {
  SeletServerModel.applyGatewayServerList([]);
  const environment = Context.getService(EnvironmentService);
  const request = environment?.usesPlatformLogin
    ? await requestOfPlatform(run)
    : run.model.buildDevGatewayLoginRequest();
  if (!request) return false;
  await run.model.requestGatewayLogin(request, run.attempt);
  run.check();
  return enterServer(run, environment?.isProduction === true);
}

/** Nothing when the player has to press the button first, or may not play. */
async function requestOfPlatform(run: LoginRun): Promise<GatewayLoginRequest | null> {
  if (detectPlatform() === SdkPlatform.Web) throw new GameError(text('login_web_unconfigured'));
  const sdk = Context.getService(SdkService);
  if (!sdk) throw new GameError(text('login_sdk_uninitialized'));
  const result = await sdk.login({ force: true, silent: run.silent });
  run.check();
  if (run.silent && result.isLogin === false) return null;
  if (!result.success) throw new GameError(result.errMsg || text('login_platform_failed'));
  if (sdk.isTapTapPlatform() && !(await mayPlay(run, sdk, result))) return null;
  const request = run.model.buildSdkGatewayLoginRequest(result);
  if (!request) throw new GameError(text('login_credentials_incomplete'));
  return request;
}

const isAgeLimit = (code: unknown) => Number(code) === SdkComplianceCode.AgeLimit;

async function mayPlay(run: LoginRun, sdk: SdkService, result: SdkLoginResult): Promise<boolean> {
  const { success, code, errMsg, message, raw } = await sdk.verifyCompliance(result);
  run.check();
  if (success) return true;
  // The Android app fails with its whole answer.
  if (!isAgeLimit(code ?? (isRecord(raw) && raw.code)))
    throw new GameError(errMsg || message || text('login_compliance_rejected'));
  run.showAgeRestriction();
  return false;
}

/** The platform no longer lets this account play. Each says in its own words, or in none, that somebody is too young. */
export function endByPlatform(words: string, code: number): void {
  const reason = isAgeLimit(code) ? text('native_compliance_age_limit') : words;
  LoginModel.blockNextAutoLogin(reason, isAgeLimit(code));
  EventTrigger.dispatch(GameEvent.ReloginRequested, { reason });
}

async function enterServer({ check }: LoginRun, production: boolean): Promise<boolean> {
  const session = LoginModel.getGatewaySession();
  if (!session) throw new GameError(text('login_session_expired'));
  SeletServerModel.applyGatewayServerList(session.server_list);
  const [first, ...others] = SeletServerModel.getAvailableServers();
  if (!first) {
    showMaintenance({
      title: text('login_maintenance_title'),
      content: text('login_maintenance_content'),
    });
    return false;
  }
  if (production && others.length === 0) {
    await SeletServerModel.connectServerAsync(first);
    check();
    return LoginModel.sendLoginRequest();
  }
  const view = await Context.getService(ScreensPort)?.openUI(ViewKeys.SeletServerView);
  check();
  return !!view;
}

/** Says why the wanted server cannot be entered. Nobody waits for it. */
export function showMaintenance(otherwise: GatewayNotice): void {
  const notice = Context.getService(StartupService)?.getTargetServerMaintenanceAnnouncement() ?? otherwise;
  Context.getService(ScreensPort)
    ?.openUI(ViewKeys.AnnouncementView, { notice })
    .catch((error) => createApplicationLogger('Login').warn('公告界面加载失败:', error));
}
