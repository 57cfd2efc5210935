/*
 * Registers a shader that computes its picture from position, `progress` and `seed`; the sprite's
 * texture adds only its alpha. Growth is fast at first: at `progress` 0.5 `spread` is already
 * 0.875, which puts the ring at about 0.66 of the way to the edge before fraying. Ring and
 * splashes stay below 1, so the square never cuts them off.
 */
import { registerAsset, ShaderEffect } from '../../engine/assets';

/**
 * A drop of lamplight in ink: a wet ring that runs outwards and frays, with a few splashes around it. `progress`
 * runs from 0 to 1, `seed` makes each touch look different.
 */
const FRAGMENT = `
in vec2 vUV;
in vec2 vPicture;
in vec4 vColor;
out vec4 finalColor;
uniform sampler2D uTexture;
uniform float progress;
uniform float seed;

float wave(float angle, float turns, float shift) {
  return sin(angle * turns + shift);
}

void main(void) {
  vec2 place = (vUV - 0.5) * 2.0;
  float angle = atan(place.y, place.x);
  float turn = seed * 6.2832;
  float fray = 0.05 * wave(angle, 5.0, turn) + 0.035 * wave(angle, 9.0, -2.0 * turn) + 0.02 * wave(angle, 17.0, 3.0 * turn);
  float spread = 1.0 - pow(1.0 - progress, 3.0);
  float radius = 0.12 + 0.62 * spread + fray * spread;
  float far = length(place);
  float thickness = mix(0.17, 0.025, spread);
  float ring = 1.0 - smoothstep(thickness * 0.55, thickness, abs(far - radius));

  float drops = 0.0;
  for (int i = 0; i < 5; i++) {
    float own = fract(seed * 7.31 + float(i) * 0.618);
    float direction = turn + float(i) * 1.2566 + own;
    vec2 middle = vec2(cos(direction), sin(direction)) * (0.2 + 0.7 * spread * (0.8 + 0.2 * own));
    float size = (0.035 + 0.035 * own) * (1.0 - 0.6 * progress);
    drops = max(drops, 1.0 - smoothstep(size * 0.6, size, length(place - middle)));
  }

  float glow = (1.0 - smoothstep(0.0, 0.75, far)) * 0.35 * (1.0 - spread);
  float fade = 1.0 - smoothstep(0.45, 1.0, progress);
  float strength = clamp(max(ring, drops * 0.9) * 0.85 + glow, 0.0, 1.0) * fade;
  vec3 light = mix(vec3(1.0, 0.93, 0.68), vec3(0.98, 0.72, 0.24), spread);
  finalColor = vec4(light * strength, strength) * vColor * texture(uTexture, vPicture).a;
}`;

// Runs when the module is imported, which must happen before the effect is loaded. The name has to
// match the one `GlobalClickEffect` asks for.
registerAsset('resources', 'Shaders/global-click-ink', ShaderEffect, () => new ShaderEffect(FRAGMENT));
