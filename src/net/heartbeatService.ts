import { longToNumber } from '../base/longValue';
import type { Undo } from '../base/undo';
import { wallTimers } from '../base/wallTimers';
import { DateUtil } from '../core/dateUtil';
import { EventTrigger, GameEvent } from '../core/events';
import { createApplicationLogger } from '../core/logger';
import { Owner } from '../core/owner';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import { NetUtil } from './netUtil';
import { c2s_proto_id } from './protocolTable';
import type { s2c_heartbeat } from './schema/login';
import { ReconnectTrigger, WebSocketService } from './webSocketService';

const logger = createApplicationLogger('HeartbeatService');

export const INTERVAL_MS = 5000;
export const TIMEOUT_MS = 60 * INTERVAL_MS;

/** Tells when the application goes to the background and comes back; the game's own events do. */
interface AppVisibility {
  on(event: 'hide' | 'show', listener: () => void): Undo;
}

/** Keeps a game session alive while the player looks at it, and notices when the server has gone silent. */
export class HeartbeatService extends Owner {
  private _timer: Undo | null = null;
  /** When the server was last heard; 0 expects nothing from it. */
  private _lastRespAt = 0;
  private _appInBackground = false;
  private stopOnClose: Undo | null = null;

  constructor(app: AppVisibility) {
    super();
    this.own(app.on('hide', () => this.onHide()));
    this.own(app.on('show', () => this.onShow()));
  }

  get isRunning(): boolean {
    return this._timer !== null;
  }

  start(): void {
    if (this.disposed || this._timer) return;
    this.stopOnClose = EventTrigger.subscribe([GameEvent.SocketClosed], () => this.stop());
    this._lastRespAt = Date.now();
    this._timer = wallTimers.every(INTERVAL_MS, () => this.tick());
    if (!this._appInBackground) this.beat();
  }

  stop(): void {
    this._timer?.();
    this._timer = null;
    this._lastRespAt = 0;
    this.stopOnClose?.();
    this.stopOnClose = null;
  }

  override dispose(): void {
    super.dispose();
    this.stop();
  }

  onDestroy(): void {
    this.dispose();
  }

  /** The server's clock becomes the game's; the way of the message is not accounted for. */
  onHeartbeatResponse(body: s2c_heartbeat): void {
    this._lastRespAt = Date.now();
    if (body.timestamp_ms) {
      DateUtil.setServerTimeOffset(longToNumber(body.timestamp_ms) - this._lastRespAt);
    }
    const connection = Context.getService(WebSocketService);
    if (connection?.isRecovering) connection.notifyConnectionAlive(text('reconnect_heartbeat_received'));
  }

  private tick(): void {
    if (this._appInBackground) return;
    const timedOut = this._lastRespAt > 0 && Date.now() - this._lastRespAt >= TIMEOUT_MS;
    if (timedOut) {
      const reason = text('reconnect_heartbeat_timeout');
      this.reportLoss(ReconnectTrigger.HeartbeatTimeout, '心跳超时，触发重连', reason);
    } else {
      this.beat();
    }
  }

  private beat(): void {
    NetUtil.send(c2s_proto_id.c2s_heartbeat, {});
  }

  private reportLoss(trigger: ReconnectTrigger, warning: string, reason: string): void {
    const connection = Context.getService(WebSocketService);
    if (!connection || connection.isRecovering) return;
    this.stop();
    // Before a game has started there is no connection to lose.
    if (connection.notifyConnectionLost(trigger, reason)) logger.warn(warning);
  }

  /** Hosts suspend timers and sockets in the background, so silence proves nothing then. */
  private onHide(): void {
    this._appInBackground = true;
    this._lastRespAt = 0;
  }

  private onShow(): void {
    if (!this._appInBackground) return;
    this._appInBackground = false;
    this._lastRespAt = Date.now();
    const connection = Context.getService(WebSocketService);
    if (!connection || connection.isRecovering) return;
    if (!connection.isConnected()) {
      const reason = text('reconnect_foreground_closed');
      this.reportLoss(ReconnectTrigger.SocketClosed, '回到前台时连接已断开，触发重连', reason);
    } else if (this._timer) {
      this.beat();
    } else {
      this.start();
    }
  }
}
