/*
 * Holds a player's name, level and stamina clock, and derives from the role the attributes and
 * fight value that the client shows. Handlers answer requests; the mirrors tell changes and work
 * out their content anew at each update, so a changed level needs no message of its own.
 * player_info and the mirrors share attributesOf and fightOf, which keeps a full answer in step
 * with later differences. No timer gives stamina: recoverStamina catches up from the stored time
 * when it is called.
 */
import { numberToLong } from '../src/base/longValue';
import { ResourceId } from '../src/core/config/constants';
import { addResource, amountOf } from './goods';
import { heroAttributes } from './heroAttributes';
import { attributeRecords } from './pieces';
import { attributePower } from './power';
import { type Handlers, type Mirror, mirroredMessage, mirroredRows, refuseIf } from './requests';
import { type Role, secondsNow } from './role';
import { isPassive, learnedSkills } from './skills';
import { type Attribute, constant, TABLES } from './tables';

export interface ProfileState {
  name: string;
  level: number;
  /** Seconds; the next rename is allowed from then on. */
  renameAt: number;
  /** Seconds; 0 while the stamina is full. */
  staminaAt: number;
}

const LONGEST_NAME = 8;

export const newProfile = (name: string): ProfileState => ({ name, level: 1, renameAt: 0, staminaAt: 0 });

/** Shown beside the hero, also while there is nothing of them. */
const ELEMENTS = [3, 4, 5, 6];

function attributesOf(role: Role): Attribute[] {
  const attributes = heroAttributes(role);
  return [...new Set([...attributes.keys(), ...ELEMENTS])].map((id) => ({
    id,
    val: attributes.get(id) ?? 0,
  }));
}

/** A level of a skill is worth a hundredth. */
function fightOf(role: Role) {
  // Passive skills are left out. With active ones at levels 3 and 4, a power of 250 becomes 250 *
  // 107 / 100 = 267.5, cut to 267.
  const skills = [...learnedSkills(role)].reduce((sum, [id, level]) => sum + (isPassive(id) ? 0 : level), 0);
  return numberToLong(Math.floor((attributePower(attributesOf(role)) * (100 + skills)) / 100));
}

/** Stamina comes back one by one up to the maximum of the level; rewards may pass it. */
export function recoverStamina(role: Role): void {
  const { profile } = role;
  const interval = constant('stamina_recover_seconds');
  const full = () => amountOf(role, ResourceId.Stamina) >= TABLES.heroLevels.get(profile.level)!.stamina_max;
  if (profile.staminaAt === 0 && !full()) profile.staminaAt = secondsNow(role) + interval;
  // Catches up on several missed points and keeps the rest of the interval: due at 1000 with an
  // interval of 300, a call at 1650 adds three points and sets 1900.
  while (profile.staminaAt !== 0 && !full() && profile.staminaAt <= secondsNow(role)) {
    addResource(role, ResourceId.Stamina, 1);
    profile.staminaAt += interval;
  }
  // Without this, time spent at the maximum would be paid out as soon as stamina is used.
  if (full()) profile.staminaAt = 0;
}

export const profileMirrors: readonly Mirror[] = [
  mirroredMessage('player_lv_update', ({ profile }) => ({ lv: profile.level })),
  mirroredMessage('player_stamina_timestamp_update', ({ profile }) => ({
    stamina_timestamp: profile.staminaAt,
  })),
  mirroredRows('id', attributesOf, ({ added, updated, removed }, push) => {
    // An attribute that is gone is told as 0.
    const gone = removed.map((id) => ({ id: Number(id), val: 0 }));
    push('player_attr_update', { attr_list: attributeRecords([...added, ...updated, ...gone]) });
  }),
  mirroredMessage('player_fight_update', (role) => ({ fight: fightOf(role) })),
];

export const profileHandlers = {
  heartbeat: ({ game }) => ({ timestamp_ms: numberToLong(game.now()) }),

  player_info: (role) => ({
    id: numberToLong(role.id),
    name: role.profile.name,
    lv: role.profile.level,
    base_hero_id: role.heroId,
    fight: fightOf(role),
    next_modify_name_timestamp: role.profile.renameAt,
    stamina_timestamp: role.profile.staminaAt,
    attr_list: attributeRecords(attributesOf(role)),
  }),

  player_modify_name(role, { name = '' }) {
    const { profile } = role;
    const wanted = name.trim();
    // Spreading counts a character outside the 16-bit range once, where length would count two.
    refuseIf(wanted === '' || [...wanted].length > LONGEST_NAME, `名字需为1到${LONGEST_NAME}个字`);
    refuseIf(profile.renameAt > secondsNow(role), '改名冷却中，请稍后再试');
    profile.name = wanted;
    profile.renameAt = secondsNow(role) + constant('rename_cooldown_seconds');
    return { name: wanted, next_modify_name_timestamp: profile.renameAt };
  },
} satisfies Handlers;
