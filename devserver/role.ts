import type { ProtocolName, ReplyBody } from '../src/net/protocolTable';
import type { ActivityState } from './activities';
import type { AdvertisementState } from './advertisements';
import type { BattleState } from './battles';
import type { CodeState } from './codes';
import type { DungeonState } from './dungeons';
import type { EquipmentState } from './equipment';
import type { GoodsState } from './goods';
import type { GuideState } from './guide';
import type { MailState } from './mail';
import type { ProfileState } from './profile';
import type { Key, Mirror } from './requests';
import type { ShopState } from './shop';
import type { SkillState } from './skills';
import type { StageState } from './stageProgress';
import type { TalentState } from './talents';

/** What every rule of the game may ask of the server. */
export interface Game {
  /** Milliseconds. */
  now(): number;
  /** From 0 up to 1. */
  random(): number;
  /** Unique among everything that has an id. */
  newId(): number;
}

/** A message to the client. */
export interface Message<N extends ProtocolName = ProtocolName> {
  readonly name: N;
  readonly body: ReplyBody<N>;
}

/** Everything that the server knows of one player. Each family of messages keeps its own part. */
export interface Role {
  readonly game: Game;
  readonly id: number;
  readonly accountId: string;
  readonly heroId: number;
  readonly profile: ProfileState;
  readonly goods: GoodsState;
  readonly mail: MailState;
  readonly codes: CodeState;
  readonly skills: SkillState;
  readonly talents: TalentState;
  readonly guide: GuideState;
  /** Groups of the guide that this session has been offered. */
  readonly offeredGuides: Set<number>;
  /** Closed on purpose, whatever the player has reached. */
  readonly closedFeatures: Set<number>;
  readonly advertisements: AdvertisementState;
  readonly equipment: EquipmentState;
  readonly shop: ShopState;
  readonly activities: ActivityState;
  readonly stages: StageState;
  readonly dungeons: DungeonState;
  readonly battles: BattleState;
  /** Messages that follow the answer to the request in hand. */
  readonly followUps: Message[];
  /** Rows that the client must be told of again, changed or not. */
  readonly repeats: [Mirror, Key][];
}

export const secondsNow = ({ game }: Pick<Role, 'game'>) => Math.floor(game.now() / 1000);

/** Both ends included. */
export const randomInteger = (game: Game, from: number, to: number) =>
  from + Math.floor(game.random() * (to - from + 1));

export const randomOf = <T>(game: Game, list: readonly T[]): T =>
  list[randomInteger(game, 0, list.length - 1)]!;

/** True so many times in ten thousand. */
export const chance = (game: Game, basisPoints: number) => game.random() * 10000 < basisPoints;

/** Picks by shares in ten-thousandths. */
export function randomShare<T>(game: Game, shares: readonly (readonly [T, number])[]): T {
  let drawn = game.random() * shares.reduce((sum, [, share]) => sum + share, 0);
  for (const [value, share] of shares) {
    drawn -= share;
    if (drawn < 0) return value;
  }
  return shares.at(-1)![0];
}
