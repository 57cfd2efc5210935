/*
 * Turns a typed line into a change of the player's role or of the server's behaviour. runCommand
 * splits the line, looks its first word up in COMMANDS and hands the rest over twice, as numbers
 * and as words. Commands for goods, levels, stages and features act on the role; the others set
 * switches or call the server itself. Arguments that a command checks and rejects end in a
 * refusal, while an unknown name is answered with the list of usages.
 */
import { numberToLong } from '../src/base/longValue';
import { PROTOCOL, type ProtocolName, type RequestName } from '../src/net/protocolTable';
import { Kind, type MessageType } from '../src/net/schema/message';
import type { c2s_gm_code } from '../src/net/schema/player';
import type { GameServer } from './gameServer';
import { grant } from './goods';
import { MailRow, sendMail } from './mail';
import { addPiece, randomPiece } from './pieces';
import { Refusal, refuseIf, required } from './requests';
import type { Role } from './role';
import { travelTo } from './stageProgress';
import { GATEWAY_REQUESTS, type GatewayRequest, type Misbehaviour, SERVER_LISTS } from './switches';
import { type EquipmentRow, type Goods, TABLES } from './tables';

interface Command {
  readonly usage: string;
  /**
   * The numbers in args are the same words at the same positions; a word that is no number is NaN
   * there.
   */
  run(role: Role, args: readonly number[], server: GameServer, words: readonly string[]): void;
}

const goodsOf = ([id = 0, num = 1]: readonly number[]): Goods[] => {
  // A missing count is 1, but a word such as abc arrives as NaN and is refused here.
  refuseIf(!Number.isSafeInteger(num) || num < 1, `没有数量 ${num}`);
  refuseIf(!TABLES.resources.has(id) && !TABLES.items.has(id) && !TABLES.equipment.has(id), `没有物品 ${id}`);
  return [{ id, num }];
};

/** Messages count seconds in 32 bits, which are full a year later: from then on nobody could log in. */
const LATEST = Date.UTC(2037, 0);

const isMessage = (name = ''): name is ProtocolName => Object.hasOwn(PROTOCOL, name);

function readJson(words: string): Values {
  try {
    // No words at all stand for a message without members.
    return JSON.parse(words || '{}') as Values;
  } catch {
    throw new Refusal('内容不是 JSON');
  }
}

type Values = Record<string, unknown>;

/** JSON has plain numbers where messages have 64 bits. */
function withLongs({ steps }: MessageType['plan'], values: Values): Values {
  const convert = (kind: number, nested: MessageType['plan'] | undefined, value: unknown) => {
    if (kind === Kind.Int64) return numberToLong(Number(value));
    return nested ? withLongs(nested, value as Values) : value;
  };
  // Walks the plan rather than the values, so members that the message does not know are dropped
  // and absent ones stay absent.
  const members = steps.flatMap(({ name, kind, nested }) => {
    const value = values[name];
    if (value === undefined) return [];
    return [
      [
        name,
        Array.isArray(value) ? value.map((one) => convert(kind, nested, one)) : convert(kind, nested, value),
      ],
    ];
  });
  return Object.fromEntries(members);
}

/** `login` and `notice` are those of the login gateway, for whoever comes next. */
function misbehave({ switches }: GameServer, name = '', how: Misbehaviour): void {
  const known = isMessage(name) || GATEWAY_REQUESTS.some((one) => one === name);
  refuseIf(!known, `没有请求 ${name}`);
  switches.misbehaviours.set(name as RequestName | GatewayRequest, how);
}

function oneOf<T extends string>(choices: readonly T[], word: string | undefined): T {
  // The search gives back the listed choice itself, typed as T; a missing word matches none and is
  // refused with the choices.
  return required(
    choices.find((choice) => choice === word),
    `请选择 ${choices.join('、')}`,
  );
}

/** What developers can bring about from inside the game. */
const COMMANDS: Readonly<Record<string, Command>> = {
  add: { usage: 'add <id> <num>', run: (role, args) => grant(role, goodsOf(args)) },
  equip: {
    usage: 'equip <quality> [slot]',
    run: (role, [quality = 1, slot]) => {
      // Without a slot the row is compared with itself, so every slot fits.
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
      // Must run while the old level still stands: going from 10 to 12 pays for 11 and 12, going
      // down pays nothing.
      for (const { id, reward } of TABLES.heroLevels.values())
        if (id > role.profile.level && id <= level) grant(role, reward);
      role.profile.level = level;
    },
  },
  stage: {
    usage: 'stage <id>',
    run: (role, [stage = 0]) => {
      required(TABLES.stages.get(stage), `没有关卡 ${stage}`);
      travelTo(role, stage);
    },
  },
  close: {
    usage: 'close <feature>',
    run: ({ closedFeatures }, [id = 0]) => {
      // Only closing checks that the feature exists; opening one that was not closed changes
      // nothing.
      required(TABLES.features.get(id), `没有功能 ${id}`);
      closedFeatures.add(id);
    },
  },
  open: { usage: 'open <feature>', run: ({ closedFeatures }, [id = 0]) => closedFeatures.delete(id) },
  clock: {
    usage: 'clock <hours>',
    run: (_, [hours = 24], { switches }) => {
      // Written as a negation so that NaN is refused along with zero and negative hours.
      refuseIf(!(hours > 0), '时间只能向前');
      const milliseconds = hours * 3_600_000;
      refuseIf(switches.now() + milliseconds > LATEST, '时间最远到 2037 年');
      switches.shiftClock(milliseconds);
    },
  },
  kick: { usage: 'kick', run: (_, __, server) => server.kick('已被请出游戏') },
  drop: { usage: 'drop', run: (_, __, server) => server.closeSockets() },
  push: {
    usage: 'push <message> <json>',
    run: (_, __, server, [name = '', ...body]) => {
      if (!isMessage(name)) throw new Refusal(`没有消息 ${name}`);
      // The text was split at white space and is joined with single spaces, so longer gaps inside
      // JSON strings shrink to one.
      server.push(name, withLongs(PROTOCOL[name].reply.plan, readJson(body.join(' '))));
    },
  },
  silence: {
    usage: 'silence <request>',
    run: (_, __, server, [name]) => misbehave(server, name, { silent: true }),
  },
  delay: {
    usage: 'delay <request> <milliseconds>',
    // The first argument is the place of the request's name and is skipped; the time is the
    // second, 3000 if left out.
    run: (_, [, delayMs = 3000], server, [name]) => misbehave(server, name, { delayMs }),
  },
  refuse: {
    usage: 'refuse <request> [reason]',
    run: (_, __, server, [name, ...reason]) =>
      misbehave(server, name, { refusal: reason.join(' ') || '测试拒绝' }),
  },
  sockets: {
    usage: 'sockets <on|off>',
    run: (_, __, { switches }, [state]) => {
      switches.refusesSockets = oneOf(['on', 'off'], state) === 'off';
    },
  },
  servers: {
    usage: `servers <${SERVER_LISTS.join('|')}>`,
    run: (_, __, { switches }, [state]) => {
      switches.servers = oneOf(SERVER_LISTS, state);
    },
  },
  notice: {
    usage: 'notice [title] [content]',
    run: (_, __, { switches }, [title = '', ...content]) => {
      switches.notice = { title, content: content.join(' ') };
    },
  },
  behave: { usage: 'behave', run: (_, __, { switches }) => switches.behave() },
};

/** Words may stand on one line or on lines of their own. */
export function runCommand(
  server: GameServer,
  role: Role,
  { code = '', arg_list = [] }: c2s_gm_code,
): string {
  // An empty line leaves an empty name, which gets the list of usages like any unknown one.
  const [name = '', ...words] = [code, ...arg_list].join(' ').trim().split(/\s+/);
  const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;
  if (!command)
    return Object.values(COMMANDS)
      .map(({ usage }) => usage)
      .join('\n');
  command.run(role, words.map(Number), server, words);
  return `OK: ${[name, ...words].join(' ')}`;
}
