/*
 * Takes a screenshot and passes it, with the configured texts, to the `SdkService` found in the
 * `Context`. The constructor checks and trims the configuration first, so that sharing can rely on
 * it. The public method lets one share run at a time and turns whatever is thrown into a result;
 * the private one checks the platform and the entry, captures, then shares.
 */
import { GameError } from '../base/gameError';
import type { TapTapShareConfig } from '../core/config/appConfig';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import type { Node } from '../engine';
import { failure } from './failure';
import { stringifyPlatformError } from './hostCalls';
import { captureScreenshot } from './screenshot';
import { SdkService } from './sdkService';
import type { SdkResult, SdkShareOptions } from './sdkTypes';

export enum TapTapShareEntry {
  Progress = 'progress',
  Battle = 'battle',
}

interface ScreenshotShareRequest {
  entry?: TapTapShareEntry;
  /** What the picture should not show. */
  hiddenNodes?: readonly Node[];
}

export interface ScreenshotShareResult extends SdkResult {
  imagePath?: string;
}

/** Shares a picture of the game on TapTap, with words that fit the occasion. */
export class TapTapShareService {
  private readonly _config: TapTapShareConfig;
  private _sharing = false;

  constructor(config: TapTapShareConfig) {
    this._config = normalize(config);
  }

  /** The game's name as players there follow it. */
  static getShareTopic(): string {
    const title = Context.getService(SdkService)?.shareTitle;
    return title ? `#${title}` : '';
  }

  /** Never fails: the result says why nothing was shared. */
  async shareGameWithScreenshot(request: ScreenshotShareRequest): Promise<ScreenshotShareResult> {
    if (this._sharing) return failure('share_busy');
    this._sharing = true;
    try {
      // The `await` matters: with a bare `return` the flag would be cleared while the share still
      // runs, and a rejection would get past the `catch`.
      return await this.share(request);
    } catch (error) {
      return { success: false, errMsg: stringifyPlatformError(error) || text('share_taptap_failed') };
    } finally {
      this._sharing = false;
    }
  }

  private async share({ entry, hiddenNodes }: ScreenshotShareRequest): Promise<ScreenshotShareResult> {
    // Comes before the capture, so that no picture is taken in vain. Without a service the answer
    // is the same as on another platform.
    if (!Context.getService(SdkService)?.isTapTapPlatform()) return failure('share_taptap_only');
    if (!entry) return failure('share_entry_unspecified');
    const words = this._config.entries[entry];
    if (!words) return failure('share_entry_unconfigured', { entry });
    const { success, filePath: imagePath, errMsg } = await captureScreenshot(hiddenNodes);
    if (!success || !imagePath) return { success: false, errMsg: errMsg || text('share_capture_failed') };
    // An empty topic is filtered out: `#Name` and `Hi` give `#Name Hi`, but without a title the
    // content is just `Hi`, with no leading space.
    const options: SdkShareOptions = {
      ...this._config.common,
      title: text(words.titleKey),
      content: [TapTapShareService.getShareTopic(), text(words.contentKey)].filter(Boolean).join(' '),
      imagePath,
    };
    const result = await Context.getService(SdkService)?.share(options);
    // The path is returned even when the share failed, as the picture exists by then.
    return { ...(result ?? failure('share_sdk_missing')), imagePath };
  }
}

/** A mistake in the configuration is to end the start, not the first share. */
function normalize(config: TapTapShareConfig | undefined): TapTapShareConfig {
  if (!config) throw new GameError(text('share_config_missing'));
  const { hashtagIds, groupLabelId, failUrl } = config.common ?? {};
  // Trimmed before the check, so that a value of mere blanks counts as absent.
  const common = {
    hashtagIds: hashtagIds?.trim(),
    groupLabelId: groupLabelId?.trim(),
    failUrl: failUrl?.trim(),
  };
  if (!common.hashtagIds || !common.groupLabelId || !common.failUrl)
    throw new GameError(text('share_config_incomplete'));
  if (!/^https:\/\//i.test(common.failUrl)) throw new GameError(text('share_url_https_required'));
  // Walks the enum and not the configuration, so that a new member without both text keys is
  // refused at construction.
  for (const entry of Object.values(TapTapShareEntry)) {
    const { titleKey, contentKey } = config.entries?.[entry] ?? {};
    if (!titleKey || !contentKey) throw new GameError(text('share_copy_incomplete', { entry }));
  }
  return { common, entries: config.entries };
}
