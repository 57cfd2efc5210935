import { expect, it } from 'vitest';
import { ResourceId } from '../src/core/config/constants';
import { Outcome } from './battles';
import { addResource, amountOf } from './goods';
import { HANDLERS } from './handlers';
import { MailRow } from './mail';
import { TABLES } from './tables';
import { newTestRole } from './testRole';

it('tells once of each dungeon that opens and of what helps after a defeat, with stamina for another try', () => {
  const role = newTestRole();
  addResource(role, ResourceId.Stamina, 1000);
  const lettersAfter = (stage_id: number, type: number) => {
    role.mail.clear();
    const { battle_id } = HANDLERS.main_stage_enter(role, { stage_id });
    HANDLERS.main_stage_settle(role, { battle_id, type, max_hp: 100, hp: 50 });
    return [...role.mail.values()].map(({ title }) => title);
  };
  const letter = (row: number) => [TABLES.mails.get(row)!.title];

  const stages = [1001, 1002, 1003, 1004, 1005, 1006];
  const opened = stages.map((stage) => lettersAfter(stage, Outcome.Victory));
  expect(opened).toEqual([[], [], [], letter(MailRow.MineOpen), letter(MailRow.GoldOpen), []]);
  expect(stages.flatMap((stage) => lettersAfter(stage, Outcome.Victory))).toEqual([]);

  expect(lettersAfter(1007, Outcome.Defeat)).toEqual(letter(MailRow.FirstDefeat));
  const before = amountOf(role, ResourceId.Stamina);
  HANDLERS.player_mail_reward(role, {});
  expect(amountOf(role, ResourceId.Stamina)).toBe(before + 20);
  expect(lettersAfter(1007, Outcome.Defeat)).toEqual([]);
});
