/** What every screen uses. */
export const frameworkTexts = {
  common_confirm: '确认',
  common_cancel: '取消',
  common_close: '关闭',
  common_loading: '正在加载...',
  common_load_fail: '加载失败',
  common_network_error: '网络错误，请稍后重试',
  common_retry: '重试',
  common_tip: '温馨提示',
  common_claim: '领取',
  common_claim_success: '领取成功',
  common_delete_success: '删除成功',
  common_announcement: '公告',
  common_loading_progress: '加载中...{progress}%',
  common_initializing: '正在初始化...',
  common_loaded: '加载完成',
  common_load_error: '加载失败: {error}',
  common_network_retry: '网络异常，请重试',
  common_seconds: '{seconds}秒',
  common_rules: '规则',

  feature_syncing: '功能状态同步中，请稍后重试',
  feature_closed: '功能未开启',

  guide_click_above: '↓ 点击此处',
  guide_click_below: '↑ 点击此处',

  ad_daily_remain_times: '今日剩余次数：{n}',
  ad_jump_tip: '是否使用1张免广告次卡获得奖励？（当前拥有{n}张）',

  item_equipped: '装备中',
  item_detail_dismiss_hint: '点击空白处退出',

  reward_preview_title: '奖励预览',
  reward_obtained_title: '获得奖励',
  reward_dismiss_hint: '点击空白处退出',
  reward_name_with_level: '{name} Lv.{level}',
  reward_preview_empty: '暂无奖励',

  inventory_capacity_message: '装备背包已满，请先整理或扩充背包\n当前数量：{size} / {capacity}',
  inventory_organize: '整理装备',

  number_unit_1e4: '{value}万',
  number_unit_1e8: '{value}亿',
  number_unit_1e12: '{value}兆',
  number_unit_1e16: '{value}京',
  number_unit_1e20: '{value}垓',

  ui_first_page: '已经到最前面了',
  ui_last_page: '已经到最后面了',
  ui_animation_pending: '动画播放中，请稍候',

  power_change_up: '战力提升',
  power_change_down: '战力下降',

  main_shop: '商城',
  main_hero: '英雄',
  main_battle: '战斗',
  main_gem: '宝石',
  main_talent: '天赋',
} as const;
