// What the game sees of the engine's core. Widgets, skeletons, assets and sound have entries of their own.
export { type Affine, apply, applyInverse, compose, multiply, type Point, type Rect } from './core/affine';
export { Camera, RenderTexture } from './core/camera';
export { type Clock, ManualClock, PageClock } from './core/clock';
export { cloneNode } from './core/clone';
export { Component, type ComponentClass, type ComponentProps } from './core/component';
export { Emitter, type Undo } from './core/emitter';
export { type GameEvents, type GameOptions, game } from './core/game';
export { isValid, Node, type NodeEvents, type NodeProps } from './core/node';
export { Canvas, Scene } from './core/scene';
export { DESIGN_HEIGHT, DESIGN_WIDTH, type ScreenFit } from './core/screen';
export { NodeTouch } from './input/touch';
export { type Easing, type EasingName, easings } from './tween/easing';
export { isTweened, stopTweensOf, type Tween, type TweenGoal, type TweenOptions, tween } from './tween/tween';
