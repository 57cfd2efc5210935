/*
 * Registers a batcher named 'grey' as the module loads, so importing it is enough. Elements that
 * ask for that name are batched as usual, but its shader turns their colour grey in the same pass.
 * Batchers with the same texture limit share one shader.
 */
import {
  type BatcherOptions,
  colorBit,
  colorBitGl,
  compileHighShaderGlProgram,
  compileHighShaderGpuProgram,
  DefaultBatcher,
  ExtensionType,
  extensions,
  generateTextureBatchBit,
  generateTextureBatchBitGl,
  getBatchSamplersUniformGroup,
  roundPixelsBit,
  roundPixelsBitGl,
  Shader,
} from 'pixi.js';

/**
 * Runs after texture and tint are multiplied, so the tint turns grey too. The weights add up to 1:
 * white stays white, pure red becomes 0.299.
 */
const greyBitGl = {
  name: 'grey-bit',
  fragment: { end: 'finalColor.rgb = vec3(dot(finalColor.rgb, vec3(0.299, 0.587, 0.114)));' },
};

/**
 * WGSL cannot assign to `.rgb`, so the whole vector is rebuilt with its alpha.
 */
const greyBit = {
  name: 'grey-bit',
  fragment: {
    end: 'finalColor = vec4<f32>(vec3<f32>(dot(finalColor.rgb, vec3<f32>(0.299, 0.587, 0.114))), finalColor.a);',
  },
};

class GreyShader extends Shader {
  readonly maxTextures: number;

  constructor(maxTextures: number) {
    super({
      glProgram: compileHighShaderGlProgram({
        name: 'grey-batch',
        bits: [colorBitGl, generateTextureBatchBitGl(maxTextures), greyBitGl, roundPixelsBitGl],
      }),
      gpuProgram: compileHighShaderGpuProgram({
        name: 'grey-batch',
        bits: [colorBit, generateTextureBatchBit(maxTextures), greyBit, roundPixelsBit],
      }),
      resources: { batchSamplers: getBatchSamplersUniformGroup(maxTextures) },
    });
    this.maxTextures = maxTextures;
  }
}

let shared: GreyShader | null = null;

/** Draws what is greyed, all of it together, without a filter and its extra picture for each. */
class GreyBatcher extends DefaultBatcher {
  constructor(options: BatcherOptions) {
    super(options);
    (this as { name: string }).name = 'grey';
    // At first `shared` is null and undefined differs from any limit, so a shader is made.
    if (shared?.maxTextures !== options.maxTextures) shared = new GreyShader(options.maxTextures);
    this.shader = shared;
  }
}

extensions.add({ type: ExtensionType.Batcher, name: 'grey', ref: GreyBatcher });
