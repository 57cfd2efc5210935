import {
  type Batch,
  type BatchableMeshElement,
  BatcherPipe,
  colorBitGl,
  compileHighShaderGlProgram,
  DefaultBatcher,
  extensions,
  generateTextureBatchBitGl,
  getBatchSamplersUniformGroup,
  type InstructionSet,
  roundPixelsBitGl,
  Shader,
  Texture,
} from 'pixi.js';
import { glyphAtlas } from '../text/glyphAtlas';
import { Patch } from './patch';

/** Where the batcher of plain shapes notes whether they stand on whole pixels, this says that a quad is greyed. */
const GREY = 2;

const greyBitGl = {
  name: 'grey-bit',
  vertex: {
    header: 'out float vGrey;',
    main: `vGrey = aTextureIdAndRound.x == ${GREY}. ? 1. : 0.;`,
  },
  fragment: {
    header: 'in float vGrey;',
    end: 'finalColor.rgb = mix(finalColor.rgb, vec3(dot(finalColor.rgb, vec3(0.299, 0.587, 0.114))), vGrey);',
  },
};

class PatchShader extends Shader {
  readonly maxTextures: number;

  constructor(maxTextures: number) {
    super({
      glProgram: compileHighShaderGlProgram({
        name: 'patches',
        bits: [colorBitGl, generateTextureBatchBitGl(maxTextures), greyBitGl, roundPixelsBitGl],
      }),
      resources: { batchSamplers: getBatchSamplersUniformGroup(maxTextures) },
    });
    this.maxTextures = maxTextures;
  }
}

let shared: PatchShader | null = null;

/** Draws patches, and the shapes that the renderer makes by itself, in the same calls. */
class PatchBatcher extends DefaultBatcher {
  constructor(maxTextures: number) {
    super({ maxTextures });
    if (shared?.maxTextures !== maxTextures) shared = new PatchShader(maxTextures);
    this.shader = shared;
  }

  override packAttributes(
    element: BatchableMeshElement,
    floats: Float32Array,
    integers: Uint32Array,
    start: number,
    textureId: number,
  ): void {
    if (element instanceof Patch) packPatch(element, floats, integers, start, textureId);
    else super.packAttributes(element as never, floats, integers, start, textureId);
  }
}

function packPatch(
  { corners, colors, quads, home, attributeSize }: Patch,
  floats: Float32Array,
  integers: Uint32Array,
  start: number,
  textureId: number,
): void {
  const { a, b, c, d, tx, ty } = home.placement;
  const opacity = home.opacity;
  const texture = (textureId << 16) | (home.grey ? GREY : 0);
  let from = 0;
  let to = start;
  for (let quad = 0; quad < quads; quad++) {
    const color = fade(colors[quad]!, opacity);
    for (const end = from + 16; from < end; from += 4) {
      const x = corners[from]!;
      const y = corners[from + 1]!;
      floats[to] = a * x + c * y + tx;
      floats[to + 1] = b * x + d * y + ty;
      floats[to + 2] = corners[from + 2]!;
      floats[to + 3] = corners[from + 3]!;
      integers[to + 4] = color;
      integers[to + 5] = texture;
      to += 6;
    }
  }
  // The rest of the room shows nothing: all its corners lie in one place.
  for (const end = start + attributeSize * 6; to < end; to++) integers[to] = 0;
}

function fade(color: number, opacity: number): number {
  if (opacity === 1) return color;
  return ((color & 0xffffff) | (Math.round((color >>> 24) * opacity) << 24)) >>> 0;
}

/** Gives every list of what is drawn such a batcher. */
class PatchBatcherPipe extends BatcherPipe {
  override buildStart(instructions: InstructionSet): void {
    const batchers = (this as unknown as { _batchersByInstructionSet: Record<number, object> })
      ._batchersByInstructionSet;
    batchers[instructions.uid] ??= { default: new PatchBatcher(this.renderer.limits.maxBatchableTextures) };
    super.buildStart(instructions);
  }

  /** All pictures are settled by now: the new letters of all texts go to graphics memory together. */
  override upload(instructions: InstructionSet): void {
    glyphAtlas.flush();
    super.upload(instructions);
  }

  /** A patch may have taken another picture since it was listed; its first one may have ended then. */
  override execute(batch: Batch): void {
    const { textures, count } = batch.textures;
    for (let i = 0; i < count; i++) {
      if (textures[i]!.destroyed) textures[i] = Texture.EMPTY.source;
    }
    super.execute(batch);
  }
}

extensions.remove(BatcherPipe);
extensions.add(PatchBatcherPipe);
