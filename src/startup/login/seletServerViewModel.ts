/*
 * Leads a tap on a server through selection, connection and closing of the screen to the login
 * request. The attempt captured at the tap is checked again after each wait, so that an outdated
 * one neither sends a request nor reports an error into a newer login. Failures of the current
 * attempt leave as a LoginFailed event.
 */
import { GameError } from '../../base/gameError';
import { EventTrigger, GameEvent } from '../../core/events';
import { BindModel, ViewModelBase } from '../../core/models';
import { sentenceOf } from '../../core/sentenceOf';
import { Context } from '../../core/serviceContainer';
import { ScreensPort } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { ViewKeys } from '../../ui/views/viewKeys';
import { type LoginAttempt, LoginModel } from './loginModel';
import { showMaintenance } from './loginSteps';
import { type LoginServerEntry, SeletServerModel } from './seletServerModel';

const TAG = 'SeletServerViewModel';

@BindModel(SeletServerModel)
export class SeletServerViewModel extends ViewModelBase<SeletServerModel> {
  /** A second tap would overtake the connection that the first one makes. */
  private connecting = false;

  get serverList() {
    return this.model.serverList;
  }

  get selectedServer(): LoginServerEntry | undefined {
    return this.model.selectedServer;
  }

  loadServerList(): void {
    this.model.loadServerList();
  }

  async seletServer(id: number, serverUrl?: string): Promise<void> {
    if (this.disposed || this.connecting || !LoginModel.hasPendingLogin()) return;
    // Taken before the first wait, while the login that the tap belongs to is surely the current
    // one.
    const attempt = LoginModel.captureLoginAttempt();
    const server = this.model.selectServer(id, serverUrl);
    if (!server) return;
    // A closed server stays selected, but no connection is tried and the lock is not yet taken.
    if (SeletServerModel.isServerUnderMaintenance(server)) {
      showMaintenance({
        title: text('common_announcement'),
        content: text('login_server_maintenance', { server: server.name }),
      });
      return;
    }
    this.connecting = true;
    try {
      // The await matters: without it a rejection would pass by the catch, and the lock would be
      // released while still connecting.
      await this.enter(server, attempt);
    } catch (error) {
      if (!LoginModel.isLoginCurrent(attempt)) return;
      this.logError(TAG, '连接后登录失败:', error);
      EventTrigger.dispatch(GameEvent.LoginFailed, sentenceOf(error, 'login_server_connect_failed'));
    } finally {
      // Runs after the early return in the catch too, so an outdated attempt does not leave the
      // list locked.
      this.connecting = false;
    }
  }

  private async enter(server: LoginServerEntry, attempt: LoginAttempt): Promise<void> {
    await SeletServerModel.connectServerAsync(server);
    if (this.disposed || !LoginModel.isLoginCurrent(attempt)) return;
    // Closing the screen disposes this view model: from here on only the attempt counts.
    await Context.getService(ScreensPort)?.closeUI(ViewKeys.SeletServerView);
    if (!LoginModel.isLoginCurrent(attempt)) return;
    this.logInfo(TAG, '已连接服务器，开始登录');
    // Thrown so that seletServer reports it in the same way as a failed connection.
    if (!LoginModel.sendLoginRequest()) throw new GameError(text('login_send_failed'));
  }
}
