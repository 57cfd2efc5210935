/*
 * Builds parts of the program in memory with Vite and reads the scripts that come out. The first
 * test bundles the configuration alone, under two sets of environment variables, to see which
 * signing salt ends up in it. The others share one build of the whole site, made once, and look at
 * how it is split and which methods it calls.
 */
import { build, type Rollup } from 'vite';
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['', 'of-development'],
  ['of-the-app', 'of-the-app'],
])('a script holds a single signing salt (production "%s")', async (production, held) => {
  vi.stubEnv('VITE_GATEWAY_SALT', production);
  vi.stubEnv('VITE_DEV_GATEWAY_SALT', 'of-development');
  const entry = `${import.meta.dirname}/../src/core/config/appConfig.ts`;
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'silent',
    build: { write: false, lib: { entry, formats: ['es'] } },
  })) as Rollup.RollupOutput[] as [Rollup.RollupOutput];
  // The match lists each occurrence, so a second salt fails, and so does the same one written
  // twice.
  expect(output[0].code.match(/of-(development|the-app)/g)).toEqual([held]);
});

describe('the finished scripts', () => {
  let scripts: Rollup.OutputChunk[];

  beforeAll(async () => {
    const { output } = (await build({
      root: `${import.meta.dirname}/..`,
      logLevel: 'silent',
      build: { write: false },
    })) as Rollup.RollupOutput;
    scripts = output.filter((part) => part.type === 'chunk');
  });

  it('are all there for every screen once `game` has come', () => {
    // File names of the chunks that some script fetches with a dynamic import, not at once.
    const wanted = new Set(scripts.flatMap(({ dynamicImports }) => dynamicImports));
    // The renderer fetches parts of its own as it starts, before the first screen.
    const later = scripts.filter(
      ({ fileName, facadeModuleId }) => wanted.has(fileName) && !facadeModuleId?.includes('/pixi.js/'),
    );
    // Besides `start`, only `game` may be fetched later. A screen split off into a chunk of its
    // own would add its name here and fail.
    expect(later.map(({ name }) => name).filter((name) => name !== 'start')).toEqual(['game']);
  });

  it('call no method that phones of 2022 lack', () => {
    // The build rewrites newer syntax for them, but not newer methods.
    const newer = /\.(toSorted|toReversed|toSpliced|withResolvers|groupBy|fromAsync)\(/g;
    expect(scripts.flatMap(({ code }) => code.match(newer) ?? [])).toEqual([]);
  });
});
