/*
 * Works out how far one pull operation may drag a single enemy towards its caster, in the scaled
 * units that positions use. It only reads components and moves nothing, so a result of 0 simply
 * means no pull.
 */
import type { Entity } from '../../../engine/entities';
import {
  BattleBodyComponent,
  BattleMotionComponent,
  BattlePositionComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import { shareOf } from '../../sim/exactMath';
import { areaHit } from '../../sim/geometry';
import { BattleDisplacement } from '../../sim/vocabulary';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import { BattleBuildComponent } from '../loadout/build';
import { type SkillPlanOperation, skillOperationValue } from './skillPlans';

/** How far a pull drags this enemy; 0 when it is out of reach, immune, too close or already moving. */
export function pullDistance(caster: Entity, target: Entity, pull: SkillPlanOperation): number {
  const { args } = pull.operation;
  const scaled = (value: unknown) => Number(value) * COMBAT_POSITION_SCALE;
  const casterX = caster.need(BattlePositionComponent).xMilli;
  const { groundYMilli } = caster.need(BattleBodyComponent);
  // The range reaches this far to either side of the caster, which is why the area test below gets
  // twice the value as its width.
  const range = scaled(skillOperationValue(pull, 'selectionRangeParameter'));
  const distance = Math.abs(target.need(BattlePositionComponent).xMilli - casterX);
  const immunities = target.get(BattleBuildComponent)?.compiled.displacementImmunities ?? [];
  const buffs = target.get(BattleBuffsComponent)?.instances ?? [];
  // Both distance checks are strict: an enemy exactly at the range, or exactly at the skip
  // distance, is still pulled.
  if (
    immunities.includes(BattleDisplacement.Pull) ||
    distance > range ||
    !areaHit(target, casterX, groundYMilli, 2 * range, scaled(args.height)) ||
    distance < scaled(args.skipWhenCenterDistanceLessThan) ||
    target.has(BattleMotionComponent) ||
    buffs.some(({ config }) => config.tags.includes(String(args.skipWhenTargetHasTag)))
  )
    return 0;
  const limit = scaled(
    shareOf(
      skillOperationValue(pull, 'baseDistanceParameter'),
      skillOperationValue(pull, 'distanceMultiplierParameter'),
    ),
  );
  // With a gap of 300, a minimum of 100 and a limit of 150, the enemy moves 150. With a gap of 80
  // the difference is negative and becomes 0.
  return Math.min(Math.max(0, distance - scaled(args.minimumFinalCenterDistance)), limit);
}
