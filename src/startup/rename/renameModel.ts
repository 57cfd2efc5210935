import { type Undo, undoAll } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';
import { clockText, DateUtil } from '../../core/dateUtil';
import { EventTrigger, GameEvent } from '../../core/events';
import { BindModel, ModelBase, ViewModelBase } from '../../core/models';
import { RequestGuard } from '../../core/requestGuard';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { NetUtil } from '../../net/netUtil';
import { c2s_proto_id } from '../../net/protocolTable';
import { PlayerPrefService } from '../../player/playerPref';

/** In code points: a character counts once, however it is stored. */
export const MAX_PLAYER_NAME_LENGTH = 8;
const COOLDOWN_KEY = 'player_modify_name';
const COOLDOWN_MS = 1000;
const ANSWER_MS = 10_000;
const RENAME = c2s_proto_id.c2s_player_modify_name;

const lengthOf = (name: string) => [...name].length;

// Names and the hint belong to the game as it was built, whatever language is chosen later.
export const RENAME_AVAILABLE_TIP = text('rename_available');
const RANDOM_NAMES = [
  text('random_name_exile'),
  text('random_name_watcher'),
  text('random_name_scavenger'),
  text('random_name_explorer'),
  text('random_name_swordsman'),
  text('random_name_traveler'),
];

/** The server's time of the next change in seconds; 0 for at once. */
export function hasRenameChance(nextSeconds: number, nowMs: number): boolean {
  const next = Math.max(0, Math.trunc(nextSeconds) || 0);
  return next <= Math.floor(nowMs / 1000);
}

/** As HH:MM:SS; a long wait has more than two digits of hours. */
export function formatRenameCountdown(nextSeconds: number, nowMs: number): string {
  return clockText(Math.max(0, Math.ceil(nextSeconds - nowMs / 1000)), true);
}

export class ReNameModel extends ModelBase {
  /** What waits for the server's answer. It outlasts the dialog, which may be closed and opened meanwhile. */
  private static readonly waiting: Undo[] = [];
  private readonly guard = new RequestGuard();

  private static awaitAnswer(): void {
    const stop = () => undoAll(ReNameModel.waiting);
    ReNameModel.waiting.push(
      EventTrigger.subscribe(['OnProtoMessage'], (id) => {
        if (id === RENAME) stop();
      }),
      EventTrigger.subscribe([GameEvent.SocketClosed], stop),
      wallTimers.after(ANSWER_MS, stop),
    );
  }

  /** The server has not answered yet: a second request would be refused for the pause after the first. */
  get isWaiting(): boolean {
    return ReNameModel.waiting.length > 0;
  }

  get canRename(): boolean {
    return hasRenameChance(this.nextChange, DateUtil.now());
  }

  get tipText(): string {
    if (this.canRename) return RENAME_AVAILABLE_TIP;
    return text('rename_wait', { time: formatRenameCountdown(this.nextChange, DateUtil.now()) });
  }

  /** "" when there is none that fits. */
  getRandomName(): string {
    const names = RANDOM_NAMES.filter((name) => lengthOf(name) <= MAX_PLAYER_NAME_LENGTH);
    if (names.length === 0) this.showToast(text('rename_no_random_name'));
    return names[Math.floor(Math.random() * names.length)] ?? '';
  }

  /** True when the server was asked. Its answer changes the name and closes the dialog. */
  requestRename(name: string): boolean {
    const wanted = name.trim();
    const refusal = this.refusalOf(wanted);
    if (refusal) this.showToast(refusal);
    // A touch that is refused costs no pause: only a request starts one.
    if (refusal || this.guard.isCooling(COOLDOWN_KEY)) return false;
    if (this.isWaiting) {
      this.showToast(text('account_request_waiting'));
      return false;
    }
    this.guard.tryCooldown(COOLDOWN_KEY, COOLDOWN_MS);
    if (NetUtil.send(RENAME, { name: wanted })) ReNameModel.awaitAnswer();
    return true;
  }

  private refusalOf(name: string): string {
    if (!this.canRename) return this.tipText;
    if (!name) return text('rename_empty_name');
    const max = MAX_PLAYER_NAME_LENGTH;
    return lengthOf(name) > max ? text('rename_name_too_long', { max }) : '';
  }

  private get nextChange(): number {
    return Context.getService(PlayerPrefService)?.playerModel.setNameTimestamp ?? 0;
  }
}

@BindModel(ReNameModel)
export class ReNameViewModel extends ViewModelBase<ReNameModel> {
  get canRename(): boolean {
    return this.model.canRename;
  }

  get isWaiting(): boolean {
    return this.model.isWaiting;
  }

  get tipText(): string {
    return this.model.tipText;
  }

  getRandomName(): string {
    return this.model.getRandomName();
  }

  requestRename(name: string): boolean {
    return this.model.requestRename(name);
  }
}
