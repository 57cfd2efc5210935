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
export type { Point, Rect } from './core/affine';
export { Camera, RenderTexture } from './core/camera';
export { ManualClock } from './core/clock';
export { Component } from './core/component';
export { game } from './core/game';
export { whenIdle } from './core/idle';
export { isValid, Node, type NodeEvents, type NodeProps } from './core/node';
export { Canvas, Scene } from './core/scene';
export { DESIGN_WIDTH, takesSmallPictures } from './core/screen';
export { NodeTouch } from './input/touch';
export { stopTweensOf, type Tween, tween } from './tween/tween';
