/*
 * Plays the game automatically against the server's handlers: it fights stages in the battle
 * simulation and spends the winnings on a stronger hero. `fight` waits for stamina, enters a
 * stage, runs the battle, reports the kills and settles; `grow` then tries each reward and upgrade
 * and takes a refusal as "not now". Both work on one role, whose clock, luck and ids come from
 * this class, so the same seed and the same calls can be repeated.
 */
import type { BattleResult } from '../src/battle/sim/snapshot';
import { StageRun } from '../src/battle/testStage';
import { longToDecimalString, longToNumber, numberToLong } from '../src/core/longValue';
import attributeRows from '../src/data/base_attr.json';
import buffRows from '../src/data/base_buff.json';
import weaponRows from '../src/data/base_equip_2.json';
import affixRows from '../src/data/base_equip_affix.json';
import monsterRows from '../src/data/base_monster.json';
import attackRows from '../src/data/base_monster_attack.json';
import skillRows from '../src/data/base_skill.json';
import { battleSeed, mainStageDefinition } from '../src/modes/stageAdmission';
import type { ReplyBody } from '../src/net/protocolTable';
import { seededRandom } from '../src/net/testing/fakeTime';
import { HANDLERS } from './handlers';
import { createRole, passTime } from './newRole';
import { pieceRecord, wornPieces } from './pieces';
import { Refusal } from './requests';
import type { Role } from './role';
import { TABLES } from './tables';

/**
 * Keyed by the `id` inside each row, not by the key that the JSON object gives it.
 */
const byId = <R extends { id: number }>(table: Record<string, R>) =>
  new Map(Object.values(table).map((row) => [row.id, row]));
const COMBAT_ROWS = { skillRows: Object.values(skillRows), buffRows: Object.values(buffRows) };
const EQUIPMENT_ROWS = {
  affixes: Object.values(affixRows),
  attributes: Object.values(attributeRows),
  weapons: Object.values(weaponRows),
};
const MONSTERS = byId(monsterRows);
const ATTACKS = byId(attackRows);

/** In which order a sensible player spends skill points. */
const SKILL_ORDER = [
  10100, 10150, 10100, 20800, 10100, 20900, 10150, 10200, 10210, 10500, 10200, 10510, 10700, 10720, 10500,
  10200, 10700, 20800, 20900, 21100, 20800, 20900, 10150, 10210, 10720,
];

export interface FoughtBattle {
  readonly won: boolean;
  readonly seconds: number;
  /** Of the hero's health that is left. */
  readonly healthShare: number;
}

/** Plays by the server's rules alone, with real battles and without a screen. */
export class TestPlayer {
  readonly role: Role;
  /**
   * Milliseconds. Time stands still during battles and purchases; only `rest` moves it on.
   */
  private clock = 1.7e12;
  private lastId = 1000;

  constructor(seed = 1) {
    // One generator serves the role for life, so an additional random call shifts the results of
    // those after it.
    const random = seededRandom(seed);
    this.role = createRole({ now: () => this.clock, random, newId: () => ++this.lastId }, '1', 1001);
  }

  fight(stage_id: number): FoughtBattle {
    const { role } = this;
    // Has to come before the entry, which needs the stamina.
    this.rest();
    const admission = HANDLERS.main_stage_enter(role, { stage_id });
    const { battle_id } = admission;
    const { result, killed } = this.play(admission, TABLES.stages.get(stage_id)!);
    // Kills are reported one by one while the battle is still open, before the settlement.
    for (const id of killed)
      HANDLERS.main_stage_kill_monster(role, { battle_id, monster_id: numberToLong(id) });
    // An outcome other than 'victory' is settled as type 2.
    const won = result.outcome === 'victory';
    const { hp, maxHp } = result.playerHealth!;
    HANDLERS.main_stage_settle(role, { battle_id, type: won ? 1 : 2, max_hp: maxHp, hp });
    // The simulation counts 30 ticks to a second: 2700 ticks are 90 seconds.
    return { won, seconds: result.tick / 30, healthShare: hp / maxHp };
  }

  /** The battle that the client would make of the admission, fought to its end by the hero alone. */
  private play(admission: ReplyBody<'main_stage_enter'>, row: { id: number; name: string }) {
    const { id, profile } = this.role;
    const account = { id, nickName: profile.name, lv: profile.level };
    // The seed comes from the battle id, so the same admission and the same hero give the same
    // fight. Only deaths and the end are recorded, which the reading of the log below depends on.
    const run = new StageRun(
      mainStageDefinition(admission, row, MONSTERS, account, COMBAT_ROWS, EQUIPMENT_ROWS, ATTACKS),
      {
        seed: battleSeed(longToDecimalString(admission.battle_id)),
        record: ['combat/died', 'battle/completed'],
      },
    );
    run.runUntil(({ log }) => log.at(-1)?.type === 'battle/completed');
    // Entries without an `externalId` are not monsters of the admission and are left out.
    const killed = run.log.flatMap(({ payload }) => (payload.externalId ? [Number(payload.externalId)] : []));
    // The run stopped at 'battle/completed', so the last entry holds the result.
    return { result: run.log.at(-1)!.payload as unknown as BattleResult, killed };
  }

  /** Until there is stamina for a battle. */
  private rest(): void {
    // Ten minutes pass at each step, and `passTime` brings the role up to the new time.
    while ((this.role.goods.resources.get(201) ?? 0) < 10) {
      this.clock += 600_000;
      passTime(this.role);
    }
  }

  /** Takes what was earned and makes the hero stronger with it. */
  grow(): void {
    const { role } = this;
    for (const [stage_id] of role.stages.progress)
      for (const type of [1, 2, 3]) attempt(() => HANDLERS.main_stage_reward(role, { stage_id, type }));
    for (const { id } of TABLES.signDays.values())
      attempt(() => HANDLERS.seven_day_sign_reward(role, { base_id: id }));
    for (const { id } of TABLES.passTasks.values())
      attempt(() => HANDLERS.battle_pass_task_reward(role, { base_id: id }));
    for (const { id } of TABLES.passLevels.values())
      attempt(() => HANDLERS.battle_pass_base_reward(role, { base_id: id }));
    this.wearTheBest();
    // Each draw is confirmed at once, because the next is refused while one is open. The loop ends
    // with the first refused draw.
    while (attempt(() => HANDLERS.talent_draw(role, { num: 1 }))) HANDLERS.talent_confirm(role);
    for (const skill_id of SKILL_ORDER) attempt(() => HANDLERS.skill_upgrade(role, { page_id: 1, skill_id }));
    // Sorted ascending, so the first entry is the piece with the lowest strength.
    const strongest = () => wornPieces(role).toSorted((a, b) => a.strength - b.strength);
    // The order is worked out again after each success, which raises the pieces evenly: 3, 1, 2
    // becomes 3, 2, 2 and then 3, 3, 2. It ends when the lowest has reached 10 or is refused.
    for (let next = strongest()[0]; next; next = strongest()[0]) {
      const piece = next;
      if (
        piece.strength >= 10 ||
        !attempt(() => HANDLERS.equip_strength(role, { id: pieceRecord(piece).id }))
      )
        break;
    }
  }

  private wearTheBest(): void {
    const { role } = this;
    const fight = (piece: Parameters<typeof pieceRecord>[0]) => longToNumber(pieceRecord(piece).fight);
    for (const piece of role.equipment.pieces.values()) {
      const slot = TABLES.equipment.get(piece.baseId)!.slot;
      const worn = wornPieces(role).find(({ baseId }) => TABLES.equipment.get(baseId)!.slot === slot);
      // Only a strictly higher value replaces a worn piece, so equal ones are not swapped back and
      // forth.
      if (!worn || fight(piece) > fight(worn))
        HANDLERS.equip_wear_or_take_off(role, { id: pieceRecord(piece).id, action_type: 1 });
    }
  }
}

function attempt(action: () => unknown): boolean {
  try {
    action();
    return true;
  } catch (error) {
    // Only refusals by the rules count as a no; other errors are thrown on, so that a bug does not
    // pass for a missing resource.
    if (error instanceof Refusal) return false;
    throw error;
  }
}
