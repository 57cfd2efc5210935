/*
 * Runs sentenceOf over failures of different origins and checks both the sentence returned and
 * whether the error was logged.
 */
import { expect, test, vi } from 'vitest';
import { GameError } from '../base/gameError';
import { EquipmentBattleConfigError } from '../modes/admission/equipmentBattleTables';
import { sentenceOf } from './sentenceOf';

// The last column counts calls of console.error: 0 where the failure brings words for the player,
// 1 where the general sentence takes their place.
test.each<[string, unknown, string, number]>([
  ['the game', new GameError('金币不足'), '金币不足', 0],
  [
    'the check of equipment',
    new EquipmentBattleConfigError('id', '重复'),
    '关卡配置与服务器不一致，请更新后重试',
    0,
  ],
  ['a platform', { errMsg: '已取消' }, '已取消', 0],
  ['a platform with a blank message', { message: ' ', errMsg: '已取消' }, '已取消', 0],
  ['a browser', new TypeError('Failed to fetch http://127.0.0.1/game.js'), '网络异常，请重试', 1],
  ['nobody', undefined, '网络异常，请重试', 1],
])(
  'players read what %s says, or a sentence of the game while the log keeps the error',
  (_, error, told, logged) => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    expect([sentenceOf(error), log.mock.calls.length]).toEqual([told, logged]);
    log.mockRestore();
  },
);
