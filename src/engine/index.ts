// The engine: what the game is drawn, heard and touched with. It knows nothing of the game.
//
//   core      the frame loop, scenes, nodes, components, cameras
//   input     fingers, wheel and keys on their way to the nodes
//   tween     numbers that change over time
//   ui        what a node shows, and the player's controls
//   draw      how pictures and shapes reach the renderer; `ui` builds on it
//   text      markup, line breaks and letters; `ui` builds on it
//   assets    bundles, pictures, prefabs and everything else that is loaded
//   spine     skeletons
//   audio     sounds
//   entities  the store of things in a battle; it needs none of the others
//   testing   a game whose frames, touches and loads a test steps by hand
//
// This entry holds core, input and tween; ui, assets, spine, audio and entities have entries of their own.
export type { Undo } from '../base/undo';
export { type Affine, apply, applyInverse, compose, multiply, type Point, type Rect } from './core/affine';
export { Camera, RenderTexture } from './core/camera';
export { type Clock, ManualClock, PageClock } from './core/clock';
export { cloneNode } from './core/clone';
export { Component, type ComponentClass, type ComponentProps } from './core/component';
export { Emitter } from './core/emitter';
export { type GameEvents, type GameOptions, game } from './core/game';
export { isValid, Node, type NodeEvents, type NodeProps } from './core/node';
export { Canvas, Scene } from './core/scene';
export { DESIGN_HEIGHT, DESIGN_WIDTH, type ScreenFit } from './core/screen';
export { NodeTouch } from './input/touch';
export { type Easing, type EasingName, easings } from './tween/easing';
export { isTweened, stopTweensOf, type Tween, type TweenGoal, type TweenOptions, tween } from './tween/tween';
