/*
 * Turns game events into role reports for the publisher's SDK. refresh() compares the player's
 * present state with the last role reported and derives entering, level rises and leaving from the
 * difference; created() and reset() cover the making and the end. All go through send(), which
 * callers do not await. A role is taken up only if the connection names it as chosen and, except
 * for its creation, only after PlayerSessionReady.
 */
import { Generation } from '../base/generation';
import { type Long, longToDecimalString } from '../base/longValue';
import { EventTrigger, GameEvent } from '../core/events';
import { Owner } from '../core/owner';
import type { PlayerPrefService } from '../player/playerPref';
import type { SdkService } from './sdkService';
import type { SdkRoleAction, SdkRoleInfo } from './sdkTypes';

type RoleServer = Pick<SdkRoleInfo, 'serverId' | 'serverName'>;

/** The game server's connection, as far as it knows whose role the login has chosen. */
interface RoleConnection {
  readonly lastPlayerId: Long | null;
}

const isId = (id: string) => id !== '' && id !== '0';

/** Tells the publisher's SDK when a role is made, enters a server, rises a level and leaves. */
export class CorvaneRoleReportService extends Owner {
  /** Results that come after a reset concern nobody. */
  private readonly session = new Generation();
  private sessionReady = false;
  private entered = false;
  private createdRoleId = '';
  /**
   * Highest level since entering: after 6, a drop to 4 and a rise to 5 report nothing.
   */
  private lastLevel = 0;
  private lastRole: SdkRoleInfo | null = null;

  constructor(
    private readonly sdk: SdkService,
    private readonly player: PlayerPrefService,
    private readonly connection: RoleConnection,
    private readonly currentServer: () => RoleServer,
  ) {
    super();
    const { LoginStarted, LoginFailed, SessionReset, PlayerInfoUpdate, PlayerLvUpdate } = GameEvent;
    this.own(EventTrigger.subscribe([LoginStarted, LoginFailed, SessionReset], () => this.reset()));
    this.own(EventTrigger.subscribe([GameEvent.CreatRoleSuccess], (player) => this.created(player)));
    this.own(
      EventTrigger.subscribe([GameEvent.PlayerSessionReady], () => {
        this.sessionReady = true;
        this.refresh();
      }),
    );
    this.own(EventTrigger.subscribe([PlayerInfoUpdate, PlayerLvUpdate], () => this.refresh()));
  }

  override dispose(): void {
    // Unsubscribes first; reset() then sends a last logout for a role still held, and a second
    // dispose() finds none.
    super.dispose();
    this.reset();
  }

  private created(player: { id?: Long; name?: string } | undefined): void {
    const roleId = longToDecimalString(player?.id);
    // A repeat of the id last reported is dropped until reset() clears it.
    if (!isId(roleId) || roleId === this.createdRoleId || !this.isChosen(roleId)) return;
    this.createdRoleId = roleId;
    this.lastRole = this.describe(roleId, player?.name ?? '', 0, '0');
    this.send('CREATE_ROLE', this.lastRole);
  }

  private refresh(): void {
    if (!this.sessionReady || !this.player.isPlayerInfoReady) return;
    const { id, nickName, lv, fight } = this.player.playerModel;
    if (!isId(id) || !this.isChosen(id)) return;
    const role = this.describe(id, nickName, lv, fight);
    const last = this.lastRole;
    // Server or role changed without a reset: the logout carries the old snapshot, with the server
    // and level last seen, and clearing entered makes the new role enter below.
    if (last && (last.roleId !== role.roleId || last.serverId !== role.serverId)) {
      this.send('ROLE_LOGOUT', last);
      this.entered = false;
      this.lastLevel = 0;
    }
    this.lastRole = role;
    // The SDK gets the role on every pass, before the reports, even when nothing else has changed.
    this.sdk.setRoleInfo(role);
    if (!this.entered) {
      this.entered = true;
      this.lastLevel = lv;
      this.send('ENTER_SERVER', role);
      this.send('LOGIN', role);
    } else if (lv > this.lastLevel) {
      this.lastLevel = lv;
      this.send('LEVEL_UP', role);
    }
  }

  private reset(): void {
    // Comes before the logout, so that report belongs to the new generation and its failure is
    // still logged, while outcomes of earlier reports go silent.
    this.session.next();
    if (this.lastRole) this.send('ROLE_LOGOUT', this.lastRole);
    this.lastRole = null;
    this.sessionReady = false;
    this.entered = false;
    this.createdRoleId = '';
    this.lastLevel = 0;
  }

  /** Others' data may still arrive while the login changes the role. */
  private isChosen(roleId: string): boolean {
    return roleId === longToDecimalString(this.connection.lastPlayerId);
  }

  private describe(roleId: string, roleName: string, level: number, power: string): SdkRoleInfo {
    return { ...this.currentServer(), roleId, roleName, level, power, createdAt: 0, levelChangedAt: 0 };
  }

  /**
   * Errors end here as a warning, because the callers do not wait for the result and could not
   * catch them. Nothing is sent again.
   */
  private async send(action: SdkRoleAction, role: SdkRoleInfo): Promise<void> {
    const isCurrent = this.session.current();
    const warn = (outcome: string) => {
      if (!this.disposed && isCurrent()) console.warn(`[CorvaneRoleReport] ${action} ${outcome}`);
    };
    try {
      const { success } = await this.sdk.reportRole({ action, role });
      if (!success) warn('was not submitted');
    } catch {
      warn('failed');
    }
  }
}
