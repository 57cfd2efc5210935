export { componentSlot } from './componentClass';
export { Entity } from './entity';
export { EntityPool } from './entityPool';
export { EntityScene } from './entityScene';
