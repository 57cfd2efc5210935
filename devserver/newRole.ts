import { ResourceId } from '../src/core/config/constants';
import { newActivities, passDay } from './activities';
import { newAdvertisements } from './advertisements';
import { newBattles } from './battles';
import { DungeonType, newDungeons, refillAttempts } from './dungeons';
import { newEquipment } from './equipment';
import { addResource, newGoods } from './goods';
import { expireMail, MailRow, sendMail } from './mail';
import { newProfile, recoverStamina } from './profile';
import { required } from './requests';
import type { Game, Role } from './role';
import { newShop } from './shop';
import { newSkills } from './skills';
import { newStages } from './stageProgress';
import { constant, TABLES } from './tables';
import { newTalents } from './talents';
import { countTask, TaskKind } from './tasks';

export function createRole(game: Game, accountId: string, heroId: number): Role {
  const hero = required(TABLES.heroes.get(heroId), '没有这个角色');
  const id = game.newId();
  const role: Role = {
    game,
    id,
    accountId,
    heroId,
    profile: newProfile(`${hero.name}${id % 10000}`),
    goods: newGoods(),
    mail: new Map(),
    codes: new Set(),
    skills: newSkills(hero.skills),
    talents: newTalents(),
    guide: new Set(),
    offeredGuides: new Set(),
    closedFeatures: new Set(),
    advertisements: newAdvertisements(),
    equipment: newEquipment({ game }, hero.equips),
    shop: newShop(),
    activities: newActivities(game),
    stages: newStages(),
    dungeons: newDungeons(),
    battles: newBattles(),
    followUps: [],
    repeats: [],
  };
  for (const { id: resource, num } of TABLES.heroLevels.get(1)!.reward) addResource(role, resource, num);
  addResource(role, ResourceId.Stamina, constant('stamina_start'));
  countTask(role, TaskKind.Login);
  sendMail(role, MailRow.Welcome);
  return role;
}

/** What the clock alone brings about; true when a new day has begun. */
export function passTime(role: Role): boolean {
  recoverStamina(role);
  expireMail(role);
  if (!passDay(role)) return false;
  countTask(role, TaskKind.Login);
  role.advertisements.watched.clear();
  role.shop.bought.clear();
  role.equipment.diamondBoosts = constant('diamond_boosts');
  role.stages.sweeps = constant('sweep_times');
  for (const type of Object.values(DungeonType)) refillAttempts(role, type);
  return true;
}
