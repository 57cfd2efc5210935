import type { TextKey } from './builtInTexts';

/** Names for the keys of texts that belong to no feature. */
export const LocalizationKeys = Object.freeze({
  CommonConfirm: 'common_confirm',
  CommonCancel: 'common_cancel',
  CommonClose: 'common_close',
  CommonLoading: 'common_loading',
  CommonLoadFail: 'common_load_fail',
  CommonNetworkError: 'common_network_error',
  CommonRetry: 'common_retry',
  LoginTitle: 'login_title',
  LoginEnterGame: 'login_enter_game',
  LoginCreateRole: 'login_create_role',
  AdDailyRemainTimes: 'ad_daily_remain_times',
  AdJumpTip: 'ad_jump_tip',
} satisfies Record<string, TextKey>);
