import { build, type Rollup } from 'vite';
import { afterEach, expect, it, vi } from 'vitest';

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
  expect(output[0].code.match(/of-(development|the-app)/g)).toEqual([held]);
});

it('once the script `game` has come, no screen fetches another', async () => {
  const { output } = (await build({
    root: `${import.meta.dirname}/..`,
    logLevel: 'silent',
    build: { write: false },
  })) as Rollup.RollupOutput;
  const scripts = output.filter((part) => part.type === 'chunk');
  const wanted = new Set(scripts.flatMap(({ dynamicImports }) => dynamicImports));
  // The renderer fetches parts of its own as it starts, before the first screen.
  const later = scripts.filter(
    ({ fileName, facadeModuleId }) => wanted.has(fileName) && !facadeModuleId?.includes('/pixi.js/'),
  );
  expect(later.map(({ name }) => name).filter((name) => name !== 'start')).toEqual(['game']);
});
