/*
 * Asks the host about feed subscriptions and about the data it keeps for a piece of feed content.
 * A call fetches the host, answers at once if the function is missing, and otherwise waits for
 * askHost and reduces the raw record to a plain flag, subscribed or ready. Those flags are read
 * strictly and are false whenever the call failed. Nothing is remembered between calls.
 */
import type {
  DouyinFeedDataQuery,
  DouyinFeedDataRecord,
  DouyinFeedDataResult,
  DouyinFeedSubscribeRequest,
  DouyinFeedSubscribeResult,
} from '../douyinTypes';
import { askHost } from '../hostCalls';
import type { SdkResult } from '../sdkTypes';
import { type DouyinHost, getDouyin } from './douyinHost';

/**
 * Names the missing function in plain text, such as "getFeedData unavailable", instead of using a
 * text key.
 */
const unavailable = (name: keyof DouyinHost) => ({ success: false, errMsg: `${name} unavailable` });

/**
 * allScene wins over scene: { allScene: true, scene: 1 } is sent without the scene.
 */
const subscription = ({ allScene, scene }: DouyinFeedSubscribeRequest) =>
  allScene ? { type: 'play', allScene } : { type: 'play', scene };

export async function checkFeedSubscription(
  request: DouyinFeedSubscribeRequest,
): Promise<DouyinFeedSubscribeResult> {
  const host = getDouyin();
  if (!host?.checkFeedSubscribeStatus)
    return { ...unavailable('checkFeedSubscribeStatus'), subscribed: false };
  const failed = 'sdk_feed_subscription_check_failed';
  const answer = await askHost(host.checkFeedSubscribeStatus, host, subscription(request), failed);
  // Only the boolean true counts; a status of 1 does not, unlike in getFeedData.
  return { ...answer, subscribed: answer.success && answer.raw?.status === true };
}

/** The host's record decides, as the player may also refuse. */
export async function requestFeedSubscription(
  request: DouyinFeedSubscribeRequest,
): Promise<DouyinFeedSubscribeResult> {
  const host = getDouyin();
  if (!host?.requestFeedSubscribe) return { ...unavailable('requestFeedSubscribe'), subscribed: false };
  // IDs make no sense for all scenes and are dropped then. The key is left out altogether, not
  // sent as undefined.
  const contentIDs = request.allScene ? undefined : request.contentIds;
  const params = { ...subscription(request), ...(contentIDs && { contentIDs }) };
  const answer = await askHost(host.requestFeedSubscribe, host, params, 'sdk_feed_subscription_failed');
  if (!answer.success) return { ...answer, subscribed: false };
  // Two different successes: answer.success says that the call went through, raw.success that the
  // player is subscribed. For { success: false, errMsg: 'refused' } the result is a failure with
  // that text.
  const subscribed = answer.raw?.success === true;
  return {
    success: subscribed,
    subscribed,
    raw: answer.raw,
    errMsg: subscribed ? undefined : answer.raw?.errMsg,
  };
}

/** Lets the host call the player back once the time has come. */
export async function storeFeedData(record: DouyinFeedDataRecord): Promise<SdkResult> {
  const host = getDouyin();
  if (!host?.storeFeedData) return unavailable('storeFeedData');
  // leftValue, operator and rightValue form one condition: the time in milliseconds has reached
  // readyAtMs. The bound is sent as the text of a whole number that is not negative, so 12.9
  // becomes '12' and -5.7 becomes '0'. A status of 0 is kept, as only a missing one turns into 1.
  const params = {
    scene: record.scene,
    contentID: record.contentId,
    leftValue: 'timeStampMs',
    operator: '>=',
    rightValue: String(Math.max(0, Math.trunc(record.readyAtMs))),
    status: record.status ?? 1,
    extra: record.extra ?? '',
  };
  return askHost(host.storeFeedData, host, params, 'sdk_feed_data_report_failed');
}

export async function getFeedData({ scene, contentId }: DouyinFeedDataQuery): Promise<DouyinFeedDataResult> {
  const host = getDouyin();
  if (!host?.getFeedData) return { ...unavailable('getFeedData'), ready: false };
  const params = { scene, contentID: contentId };
  const answer = await askHost(host.getFeedData, host, params, 'sdk_feed_data_query_failed');
  if (!answer.success) return { ...answer, ready: false };
  const { status, extra } = answer.raw ?? {};
  // Accepts true and the number 1, but not the text '1'.
  return { ...answer, ready: status === true || status === 1, extra };
}
