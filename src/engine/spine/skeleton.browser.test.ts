/*
 * Drives the Skeleton component in a running game and checks what it shows, by the corners it
 * hands to drawing and by colours read from the screen. The game and the hero's data are loaded
 * once and shared, so no test may change them; the component is new for each test and starts in
 * the setup pose with no clip. Time passes only through game.frame, whose argument is in seconds.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { assets } from '../assets/assets';
import { SpriteFrame } from '../assets/spriteFrame';
import { Texture2D } from '../assets/texture2D';
import { Node } from '../core/node';
import { TestGame } from '../testing/testGame';
import { Skeleton } from './skeleton';
import { SkeletonData } from './skeletonData';

let game: TestGame;
let hero: SkeletonData;
let skeleton: Skeleton;

beforeAll(async () => {
  game = await TestGame.start();
  hero = await (await assets.loadBundle('battle')).load('spine/role/juese001/skeleton', SkeletonData);
});
// Nodes of the test before go first, since they would be drawn and moved along with the new one.
beforeEach(() => {
  for (const node of game.canvas.children) node.destroy();
  skeleton = game.canvas.addChild(new Node('Hero')).addComponent(Skeleton);
  skeleton.skeletonData = hero;
});
afterAll(() => {
  for (const node of game.canvas.children) node.destroy();
  game.frame();
  game.end();
});

/** All corners with their places in the picture, as they are drawn now. */
const drawn = () =>
  skeleton.node.view.pictures.flatMap((picture) =>
    picture
      .settle()
      .flatMap(({ corners, quads }) =>
        [...corners.subarray(0, quads * 16)].map((at) => Number(at.toFixed(3))),
      ),
  );

it('tells of its clips, events and bounds', () => {
  expect(hero.bounds).toEqual({ x: -150, y: 0, width: 340, height: 450 });
  expect(hero.animations.map(({ name }) => name)).toContain('skill8');
  // The duration comes from the rig, which is built at the first such question, whereas the events
  // below are taken from the file as written.
  expect(hero.findAnimation('died')!.duration).toBeGreaterThanOrEqual(0.9);
  expect(hero.json.animations!.normalA!.events![0]!.name).toBe('event1');
  expect(skeleton.setAnimation(0, 'nothing', false)).toBeNull();
});

it('runs by itself, at the speeds of component and entry, and says when a clip has ended', () => {
  const entry = skeleton.setAnimation(0, 'normalA', false)!;
  let ended = 0;
  entry.listener = { complete: () => ended++ };
  skeleton.timeScale = 2;
  entry.timeScale = 0.5;
  // The two speeds multiply: 0.1 s times 2 times 0.5 moves the entry by 0.1 s.
  game.frame(0.1);
  expect(entry.trackTime).toBeCloseTo(0.1);
  // Paused time is lost, unlike held time: these 5 seconds are never made up for.
  skeleton.paused = true;
  game.frame(5);
  expect(ended).toBe(0);
  skeleton.paused = false;
  game.frame(5);
  // A second long frame shows that the end is told once and not again while the finished clip
  // stays on its track.
  game.frame(5);
  expect(ended).toBe(1);
});

// At time scale 0 frames add nothing, so a new pose is drawn only because the component notices
// that trackTime differs from the one it last showed.
it('shows the time that its owner writes, also backwards and at time scale 0', () => {
  skeleton.timeScale = 0;
  const entry = skeleton.setAnimation(0, 'normalA', false)!;
  const poseAt = (time: number) => {
    entry.trackTime = time;
    game.frame();
    return drawn();
  };
  const start = poseAt(0);
  const raised = poseAt(0.1);
  expect(raised).not.toEqual(start);
  expect(poseAt(0)).toEqual(start);
  // The third way to drive it: apply poses at once, with no frame in between, and must give the
  // same picture as a frame did.
  skeleton.setToSetupPose();
  entry.trackTime = 0.1;
  skeleton.apply();
  expect(drawn()).toEqual(raised);
});

it('may change its data, its clip or its node when a clip ends', () => {
  // Five seconds go past the end of the clip, so the handler runs in the middle of apply, while
  // the component is still posing.
  const end = (handler: () => void) => {
    skeleton.setAnimation(0, 'normalA', false)!.listener = { complete: handler };
    game.frame(5);
  };
  const strike = () => {
    skeleton.setAnimation(0, 'skill4', true)!.trackTime = 0.3;
  };
  strike();
  game.frame(0);
  // Taken with skill4 at 0.3 s. When the handler starts the same clip at the same time, apply
  // poses once more before it draws, so that very frame has to match.
  const struck = drawn();
  end(strike);
  expect(skeleton.getCurrent()!.animation.name).toBe('skill4');
  // Without a moment in the setup pose.
  expect(drawn()).toEqual(struck);
  // Has to be set before the data, because it is looked at only when data is put in. Setting the
  // same data again drops the tracks and starts this clip.
  skeleton.defaultAnimation = 'run';
  end(() => {
    skeleton.skeletonData = hero;
  });
  expect(skeleton.getCurrent()!.animation.name).toBe('run');
  end(() => {
    skeleton.skeletonData = null;
  });
  expect(skeleton.getCurrent()).toBeNull();
  // The handler before took the data away, and without data no clip could start and end.
  skeleton.skeletonData = hero;
  end(() => skeleton.node.destroy());
  expect(skeleton.isValid).toBe(false);
});

it('swaps attachments until the setup pose is asked for', () => {
  const shown = () => {
    game.frame();
    return drawn();
  };
  const fist = shown();
  // A refused swap gives false and changes nothing, be it the attachment or the slot that is
  // unknown, even when the slot is to be emptied.
  expect(skeleton.setAttachment('hand_right', 'nothing')).toBe(false);
  expect(skeleton.setAttachment('nothing', null)).toBe(false);
  expect(skeleton.setAttachment('hand_right', '1-hand_left2')).toBe(true);
  const open = shown();
  expect(open).not.toEqual(fist);
  skeleton.setAnimation(0, 'idle', true);
  expect(shown()).not.toEqual(open);
  // Tracks go first: a clip still playing would pose the skeleton anew in the next frame. Stopping
  // alone is not enough, since it keeps the pose.
  skeleton.clearTracks();
  skeleton.setToSetupPose();
  expect(shown()).toEqual(fist);
});

// The same clip at time 0 must look the same whether or not another clip has moved bones or
// swapped attachments in between.
it('leaves nothing of the last clip behind', () => {
  const idle = () => {
    skeleton.setAnimation(0, 'idle', true);
    game.frame(0);
    return drawn();
  };
  const still = idle();
  skeleton.setAnimation(0, 'skill4', false);
  game.frame(0.35);
  expect(drawn()).not.toEqual(still);
  expect(idle()).toEqual(still);
});

it('lets one clip flow into the next when asked to, but not at time scale 0', () => {
  /** How far the figure jumps with a new clip. */
  const jump = (blendSeconds: number, timeScale: number) => {
    skeleton.blendSeconds = blendSeconds;
    skeleton.timeScale = 1;
    skeleton.setAnimation(0, 'normalA', false);
    // Longer than the 0.08 s of blending, so nothing of an earlier call is still mixed in when the
    // pose is measured.
    game.frame(0.1);
    const before = drawn();
    // Before the next clip starts, because setAnimation settles the blending time at that moment
    // and takes 0 at time scale 0.
    skeleton.timeScale = timeScale;
    skeleton.setAnimation(0, 'idle', true);
    game.frame(0.001);
    return Math.max(...drawn().map((at, i) => Math.abs(at - before[i]!)));
  };
  const whole = jump(0, 1);
  // After 0.001 s of 0.08 s only an eightieth of the way is gone, well below the twentieth allowed
  // here.
  expect(jump(0.08, 1)).toBeLessThan(whole / 20);
  expect(jump(0.08, 0)).toBeCloseTo(whole, 0);
});

it('draws quads and meshes in the colours of slots, clips and the whole', () => {
  // A white picture, so that each colour on the screen comes from slots, clips and tint alone.
  const { texture } = SpriteFrame.fromPixels(4, 4, new Uint8Array(64).fill(255));
  const square = { width: 40, height: 40 };
  const data = new SkeletonData({
    json: {
      skeleton: {},
      bones: [{ name: 'root' }],
      slots: [
        { name: 'left', bone: 'root', attachment: 'left', color: 'ff0000ff' },
        { name: 'right', bone: 'root', attachment: 'right' },
        { name: 'glow', bone: 'root', attachment: 'glow', color: '00ff00ff', blend: 'additive' },
      ],
      skins: [
        {
          name: 'default',
          attachments: {
            left: { left: { ...square, path: 'white', x: -40 } },
            // Its lower right half is missing.
            right: {
              right: {
                type: 'mesh',
                path: 'white',
                uvs: [0, 0, 1, 0, 0, 1],
                triangles: [0, 1, 2],
                vertices: [20, 20, 60, 20, 20, -20],
              },
            },
            glow: { glow: { ...square, path: 'white', x: -40, y: 20 } },
          },
        },
      ],
      animations: {
        dim: { slots: { right: { color: [{ color: '0000ffff' }] }, left: { attachment: [{ name: null }] } } },
      },
    },
    atlasText:
      'page\nsize: 4,4\nfilter: Linear,Linear\nwhite\n  xy: 0,0\n  size: 4,4\n  orig: 4,4\n  offset: 0,0\n',
    textures: [new Texture2D(texture)],
    textureNames: ['page'],
  });
  skeleton.skeletonData = data;
  const colors = () => {
    game.frame();
    // In turn: left alone, left under the glow, the glow alone, inside the mesh, and beside it on
    // the bare ground.
    return game.colorsAt([-40, -10], [-40, 10], [-40, 30], [30, 10], [50, -10]);
  };
  const [, , , , ground] = colors();
  const [red, green, yellow, white] = [
    [255, 0, 0],
    [0, 255, 0],
    [255, 255, 0],
    [255, 255, 255],
  ];
  // The glow adds its green to what is below: on the ground red and blue stay as they were, and on
  // the red square it makes yellow.
  const lit = [ground![0], 255, ground![2]];
  expect(colors()).toEqual([red, yellow, lit, white, ground]);
  skeleton.color = '#00ffff';
  // Tinting multiplies: red loses its only share and turns black, so the glow above it shows plain
  // green.
  expect(colors().slice(0, 4)).toEqual([[0, 0, 0], green, lit, [0, 255, 255]]);
  skeleton.color = '#ffffff';
  skeleton.setAnimation(0, 'dim', true);
  // The clip empties the left slot, which leaves the glow on bare ground at both places, and turns
  // the white mesh blue.
  expect(colors()).toEqual([ground, lit, lit, [0, 0, 255], ground]);
  // The figure lets go of the picture before it is destroyed.
  skeleton.skeletonData = null;
  texture.destroy(true);
});

it('keeps its pose while it is held, and makes up for the time', () => {
  const entry = skeleton.setAnimation(0, 'normalA', false)!;
  game.frame(0.02);
  const start = drawn();
  skeleton.held = true;
  game.frame(0.05);
  expect(entry.trackTime).toBe(0.02);
  expect(drawn()).toEqual(start);
  skeleton.held = false;
  game.frame(0.05);
  // The held 0.05 s count with the next frame: 0.02 + 0.05 + 0.05 = 0.12.
  expect(entry.trackTime).toBeCloseTo(0.12);
  expect(drawn()).not.toEqual(start);
});

it('is made in memory from a changed file, and says when it cannot be read', () => {
  const { atlasText, textures, textureNames } = hero;
  // A copy, since the other tests share the hero's file.
  const json = structuredClone(hero.json);
  json.skins![0]!.attachments!.weapon!.weapon!.path = 'head';
  const derived = new SkeletonData({ json, atlasText, textures, textureNames, name: 'derived' });
  skeleton.skeletonData = derived;
  expect(derived.rig).not.toBe(hero.rig);
  // The derived data is not touched by this, as its rig was built when it was set and is kept.
  json.skins![0]!.attachments!.weapon!.weapon!.path = 'missing';
  const broken = new SkeletonData({ json, atlasText, textures, textureNames, name: 'broken' });
  expect(() => {
    skeleton.skeletonData = broken;
  }).toThrow('Skeleton "broken" cannot be read');
  // The setter asks for the rig before it drops anything, so a failure leaves the former figure in
  // place.
  expect(skeleton.skeletonData).toBe(derived);
});
