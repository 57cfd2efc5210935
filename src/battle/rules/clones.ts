import type { Entity } from '../../engine/entities';
import type { FormulaDamageRequest } from '../sim/damageTypes';

/** The hit request of a clone's basic attack; nothing for any other actor. */
export declare function summonAttackRequest(entity: Entity, target: Entity): FormulaDamageRequest | undefined;
