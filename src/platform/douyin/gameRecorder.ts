/*
 * Runs one screen recording at a time through the host's recorder manager and refuses to share the
 * same file twice in a row. start() marks the recording as running, and the host's Stop event,
 * asked for or not, fills in the path and length that getLast() and share() read. stop() hands out
 * one pending promise, which a Stop or Error event, the timeout, a throwing host or dispose()
 * settles through finishStop(). The manager is obtained on first use and kept until dispose().
 */
import { clamp } from '../../base/clamp';
import { text } from '../../core/text/text';
import type { DouyinRecordOptions, DouyinRecordResult, DouyinVideoShareOptions } from '../douyinTypes';
import { failure } from '../failure';
import { askHost, hostFailure, trimmedText } from '../hostCalls';
import { filled, firstText } from '../miniGame/filled';
import { HostListeners } from '../miniGame/hostListeners';
import { DISPOSED } from '../miniGame/miniGameAds';
import type { SdkServiceConfig } from '../sdkConfig';
import type { SdkResult } from '../sdkTypes';
import { getDouyin, type RecorderManager } from './douyinHost';

const SHORTEST_SECONDS = 3;
const LONGEST_SECONDS = 300;
const STOP_TIMEOUT_MS = 10000;

/** A stop that the host has not confirmed yet; everyone who asks for one meanwhile shares it. */
interface PendingStop {
  task: Promise<DouyinRecordResult>;
  resolve(result: DouyinRecordResult): void;
  timer: ReturnType<typeof setTimeout>;
}

/** Records the screen through the host and shares the last recording, once. */
export class GameRecorder {
  private manager: RecorderManager | null = null;
  /**
   * Looks the manager up through the field, as there is none yet when the recorder is built.
   */
  private readonly listeners = new HostListeners(() => this.manager);
  private recording = false;
  /** By our own clock, as the host does not tell how long a recording is; 0 when not known. */
  private startedAt = 0;
  /**
   * Empty until a Stop event brings a file. start() clears it, so that an older file cannot pass
   * for the new recording.
   */
  private lastPath = '';
  private lastDurationMs = 0;
  private lastSharedPath = '';
  private pendingStop: PendingStop | null = null;

  constructor(
    private readonly _config: SdkServiceConfig,
    private readonly debug: (label: string, detail?: unknown) => void,
  ) {}

  async start({ duration, extra }: DouyinRecordOptions = {}): Promise<DouyinRecordResult> {
    // Whoever stops it in the same moment must find it running.
    if (this.pendingStop) await this.pendingStop.task;
    if (this.recording) return { success: true, durationMs: Math.max(0, Date.now() - this.startedAt) };
    const manager = this.obtainManager();
    if (!manager?.start) return failure('sdk_douyin_record_unsupported');
    // Zero, NaN and a missing duration become 300 before the clamp; 1 is raised to 3, 500 is cut
    // to 300 and 12.5 stays.
    const seconds = clamp(Number(duration) || LONGEST_SECONDS, SHORTEST_SECONDS, LONGEST_SECONDS);
    this.lastPath = '';
    this.lastDurationMs = 0;
    this.lastSharedPath = '';
    // Set before the host is called, so that an Error event fired from within manager.start() can
    // still clear it.
    this.recording = true;
    this.startedAt = Date.now();
    try {
      // `extra` goes first, so a duration in it cannot override the clamped one.
      manager.start({ ...extra, duration: seconds });
      return { success: true };
    } catch (error) {
      this.forgetRecording();
      return hostFailure(error, 'sdk_record_start_failed');
    }
  }

  async stop(): Promise<DouyinRecordResult> {
    if (this.pendingStop) return this.pendingStop.task;
    if (!this.recording) return this.getLast();
    const manager = this.obtainManager();
    if (!manager?.stop) return failure('sdk_douyin_record_unsupported');
    // Taken out of the promise so that finishStop() can settle it from an event, the timer or
    // dispose().
    let resolve!: PendingStop['resolve'];
    const task = new Promise<DouyinRecordResult>((done) => {
      resolve = done;
    });
    const timer = setTimeout(() => this.finishStop(failure('sdk_record_stop_timeout')), STOP_TIMEOUT_MS);
    // Must be in place before manager.stop(): a host that answers within that call would otherwise
    // find no one waiting, and the caller would sit out the timeout.
    this.pendingStop = { task, resolve, timer };
    try {
      manager.stop();
    } catch (error) {
      this.finishStop(hostFailure(error, 'sdk_record_stop_failed'));
    }
    return task;
  }

  getLast(): DouyinRecordResult {
    const durationMs = this.lastDurationMs;
    // The length is passed on even with a failure, so a claimed recording of 3000 ms still reports
    // 3000.
    if (!this.lastPath) return { ...failure('sdk_record_missing'), durationMs };
    if (this.lastPath === this.lastSharedPath) return { ...failure('sdk_record_reward_claimed'), durationMs };
    return { success: true, videoPath: this.lastPath, durationMs };
  }

  async share(options: DouyinVideoShareOptions = {}): Promise<SdkResult> {
    const host = getDouyin();
    if (!host?.shareAppMessage) return failure('sdk_douyin_record_share_unsupported');
    const videoPath = firstText(options.videoPath, this.lastPath);
    if (!videoPath) return failure('sdk_record_retry');
    if (videoPath === this.lastSharedPath) return failure('sdk_record_reward_claimed');
    // Only the last recording has a known length. A path from elsewhere, or a length of 0, skips
    // the check; 2999 ms is refused and 3000 ms passes.
    const isMeasured = videoPath === this.lastPath && this.lastDurationMs > 0;
    if (isMeasured && this.lastDurationMs < 1000 * SHORTEST_SECONDS) return failure('sdk_record_too_short');
    const topics = options.topics?.length ? { videoTopics: options.topics } : {};
    // An empty `desc` is kept, as only a missing one gets the default text. The path and the video
    // id flag come after the caller's `extra` and win over it.
    const params = {
      channel: 'video',
      desc: options.desc ?? text('sdk_record_share_description'),
      extra: { ...options.extra, videoPath, withVideoId: true, ...topics },
      ...filled({
        title: firstText(options.title, this._config.shareTitle),
        templateId: firstText(options.templateId, this._config.videoShareTemplateId),
      }),
    };
    const answer = await askHost(host.shareAppMessage, host, params, 'sdk_record_share_incomplete');
    // Marked only on success, so a failed or cancelled share can be repeated.
    if (answer.success) this.lastSharedPath = videoPath;
    return answer;
  }

  dispose(): void {
    const { manager } = this;
    // Comes before manager.stop(), so that the Stop event this causes no longer stores a file.
    this.listeners.dispose();
    if (this.recording) {
      try {
        manager?.stop?.();
      } catch (error) {
        this.debug('dispose.gameRecorder.stop.error', error);
      }
    }
    // Releases whoever still waits for a stop and clears its timer; without a pending stop it does
    // nothing.
    this.finishStop(DISPOSED);
    this.forgetRecording();
    this.manager = null;
  }

  private obtainManager(): RecorderManager | null {
    if (this.manager) return this.manager;
    try {
      // Assigned before the listeners are added, because they reach the manager through this
      // field. A missing manager stays null and is asked for again next time.
      this.manager = getDouyin()?.getGameRecorderManager?.() ?? null;
      this.listeners.on('Start', this.onStart);
      this.listeners.on('Stop', this.onStop);
      this.listeners.on('Error', this.onError);
    } catch (error) {
      this.debug('getGameRecorderManager.error', error);
    }
    return this.manager;
  }

  private readonly onStart = (): void => {
    this.recording = true;
    // Keeps the time that start() noted and fills in only a 0, so the length counts from the
    // request.
    this.startedAt ||= Date.now();
    this.debug('gameRecorder.start');
  };

  /** The host may also stop by itself, when the recording has reached its length. */
  private readonly onStop = (record?: { videoPath?: unknown }): void => {
    // Read before forgetRecording() sets the start time to 0. After a timed-out stop it is 0
    // already, and the length stays unknown.
    const durationMs = this.startedAt ? Date.now() - this.startedAt : 0;
    const videoPath = trimmedText(record?.videoPath);
    this.forgetRecording();
    this.lastPath = videoPath;
    this.lastDurationMs = durationMs;
    const result = videoPath ? { success: true, videoPath } : failure('sdk_record_file_failed');
    this.finishStop({ ...result, durationMs, raw: record });
    this.debug('gameRecorder.stop', { durationMs });
  };

  private readonly onError = (error: unknown): void => {
    this.forgetRecording();
    this.finishStop(hostFailure(error, 'sdk_record_failed'));
    this.debug('gameRecorder.error', error);
  };

  /**
   * The first answer wins: the pending stop is taken away before it is resolved, so a later event
   * or timeout finds none and returns.
   */
  private finishStop(result: DouyinRecordResult): void {
    const { pendingStop } = this;
    if (!pendingStop) return;
    this.pendingStop = null;
    clearTimeout(pendingStop.timer);
    // A stop that timed out or threw also ends the recording here; otherwise start() would keep
    // reporting it as running.
    if (!result.success) this.forgetRecording();
    pendingStop.resolve(result);
  }

  private forgetRecording(): void {
    this.recording = false;
    this.startedAt = 0;
  }
}
