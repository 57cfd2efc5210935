import type { RequestName } from '../src/net/protocolTable';
import type { c2s_gm_code } from '../src/net/schema/player';
import type { GameServer } from './gameServer';
import { grant } from './goods';
import { MailRow, sendMail } from './mail';
import { addPiece, randomPiece } from './pieces';
import { refuseIf, required } from './requests';
import type { Role } from './role';
import { passStage } from './stageProgress';
import { type EquipmentRow, type Goods, TABLES } from './tables';

interface Command {
  readonly usage: string;
  run(role: Role, args: readonly number[], server: GameServer, words: readonly string[]): void;
}

const goodsOf = ([id = 0, num = 1]: readonly number[]): Goods[] => {
  refuseIf(!Number.isSafeInteger(num) || num < 1, `没有数量 ${num}`);
  refuseIf(!TABLES.resources.has(id) && !TABLES.items.has(id) && !TABLES.equipment.has(id), `没有物品 ${id}`);
  return [{ id, num }];
};

/** What developers can bring about from inside the game. */
const COMMANDS: Readonly<Record<string, Command>> = {
  add: { usage: 'add <id> <num>', run: (role, args) => grant(role, goodsOf(args)) },
  equip: {
    usage: 'equip <quality> [slot]',
    run: (role, [quality = 1, slot]) => {
      const fits = (row: EquipmentRow) => row.quality === quality && (slot ?? row.slot) === row.slot;
      refuseIf(![...TABLES.equipment.values()].some(fits), '没有这样的装备');
      addPiece(role, randomPiece(role.game, quality, slot));
    },
  },
  mail: { usage: 'mail <id> <num>', run: (role, args) => sendMail(role, MailRow.Welcome, goodsOf(args)) },
  level: {
    usage: 'level <level>',
    run: (role, [level = 1]) => {
      required(TABLES.heroLevels.get(level), `没有等级 ${level}`);
      for (const { id, reward } of TABLES.heroLevels.values())
        if (id > role.profile.level && id <= level) grant(role, reward);
      role.profile.level = level;
    },
  },
  stage: {
    usage: 'stage <id>',
    run: (role, [stage = 0]) => {
      required(TABLES.stages.get(stage), `没有关卡 ${stage}`);
      for (const id of TABLES.stages.keys()) if (id < stage) passStage(role, id, 10000);
    },
  },
  kick: { usage: 'kick', run: (_, __, server) => server.kick('已被请出游戏') },
  drop: { usage: 'drop', run: (_, __, server) => server.closeSockets() },
  silence: {
    usage: 'silence <request>',
    run: (_, __, server, [name]) => server.misbehaviours.set(name as RequestName, { silent: true }),
  },
  delay: {
    usage: 'delay <request> <milliseconds>',
    run: (_, [, delayMs = 3000], server, [name]) =>
      server.misbehaviours.set(name as RequestName, { delayMs }),
  },
  refuse: {
    usage: 'refuse <request>',
    run: (_, __, server, [name]) => server.misbehaviours.set(name as RequestName, { refusal: '测试拒绝' }),
  },
  behave: { usage: 'behave', run: (_, __, server) => server.misbehaviours.clear() },
};

/** Words may stand on one line or on lines of their own. */
export function runCommand(
  server: GameServer,
  role: Role,
  { code = '', arg_list = [] }: c2s_gm_code,
): string {
  const [name = '', ...words] = [code, ...arg_list].join(' ').trim().split(/\s+/);
  const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;
  if (!command)
    return Object.values(COMMANDS)
      .map(({ usage }) => usage)
      .join('\n');
  command.run(role, words.map(Number), server, words);
  return `OK: ${[name, ...words].join(' ')}`;
}
