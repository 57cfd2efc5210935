import { GlProgram, Mesh, MeshGeometry, Shader, Texture, UniformGroup } from 'pixi.js';
import type { ShaderEffect } from '../assets/plainAssets';
import type { Area } from './pictureShape';

const VERTEX = `
in vec2 aPosition;
in vec2 aUV;
out vec2 vUV;
out vec2 vPicture;
out vec4 vColor;
uniform mat3 uProjectionMatrix;
uniform mat3 uWorldTransformMatrix;
uniform mat3 uTransformMatrix;
uniform vec4 uWorldColorAlpha;
uniform vec4 uColor;
uniform vec4 uPicture;

void main(void) {
  mat3 place = uProjectionMatrix * uWorldTransformMatrix * uTransformMatrix;
  gl_Position = vec4((place * vec3(aPosition, 1.0)).xy, 0.0, 1.0);
  vUV = aUV;
  vPicture = uPicture.xy + aUV * uPicture.zw;
  vColor = uColor * uWorldColorAlpha;
}`;

/**
 * A shader with number parameters of its own, for one sprite. The fragment shader reads `vUV` (0 to 1 over the
 * picture, from its upper left corner), `vColor` (the sprite's colour, multiplied by its opacity) and the picture by
 * `texture(uTexture, vPicture)`, writes `finalColor` multiplied by its opacity, and declares each parameter as a
 * `uniform float`.
 */
export class Material {
  readonly effect: ShaderEffect;
  readonly #shader: Shader;
  readonly #parameters: UniformGroup;
  /** Where the picture lies on its texture: left, top, width and height as shares. */
  readonly #place = new UniformGroup({ uPicture: { value: new Float32Array(4), type: 'vec4<f32>' } });

  constructor(effect: ShaderEffect, parameters: Readonly<Record<string, number>> = {}) {
    this.effect = effect;
    const names = [...effect.fragment.matchAll(/uniform\s+float\s+(\w+)/g)].map((match) => match[1]!);
    this.#parameters = new UniformGroup(
      Object.fromEntries(names.map((name) => [name, { value: parameters[name] ?? 0, type: 'f32' as const }])),
    );
    this.#shader = new Shader({
      glProgram: GlProgram.from({ vertex: VERTEX, fragment: effect.fragment, name: 'sprite-effect' }),
      resources: { uTexture: Texture.WHITE.source, parameters: this.#parameters, place: this.#place },
    });
  }

  get(name: string): number {
    return this.#values[name] ?? 0;
  }

  /** A name that the shader does not know is a mistake in the caller, so it throws. */
  set(name: string, value: number): void {
    if (!(name in this.#values)) throw new Error(`The effect has no parameter "${name}".`);
    this.#values[name] = value;
  }

  get #values(): Record<string, number> {
    return this.#parameters.uniforms as Record<string, number>;
  }

  /** What a sprite puts into its node to be drawn by this material. */
  createView(): Mesh<MeshGeometry, Shader> {
    return new Mesh({ geometry: new MeshGeometry({}), shader: this.#shader });
  }

  /** For sprites: the picture and its place. */
  write(view: Mesh<MeshGeometry, Shader>, texture: Texture, area: Area): void {
    const { left, top, width, height } = area;
    const right = left + width;
    const bottom = top + height;
    view.geometry.positions = new Float32Array([left, top, right, top, right, bottom, left, bottom]);
    const { x0, y0, x2, y2 } = texture.uvs;
    this.#place.uniforms.uPicture = new Float32Array([x0, y0, x2 - x0, y2 - y0]);
    this.#shader.resources.uTexture = texture.source;
  }

  destroy(): void {
    this.#shader.destroy();
  }
}
