import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * What a row of a design table shows: the bundle and the path of an asset, or nothing.
 *
 * @param {string} table
 * @param {Record<string, any>} row
 * @returns {[bundle: string, path: string] | null}
 */
export function shownBy(table, { icon, skill_icon, model }) {
  if (table === 'base_monster') return ['battle', `spine/enemy/${model}/skeleton`];
  if (table === 'base_resource') return ['common', `icon/res/${icon}`];
  if (table === 'base_skill') return skill_icon ? ['common', `icon/skill/${skill_icon}`] : null;
  if (!/^base_(item|equip_\d)$/.test(table) || !icon) return null;
  return ['common', icon.startsWith('icon/') ? icon : `icon/item/${icon}`];
}

/**
 * Notes in the index of each bundle what the bundle holds and what it takes from others, so that the native app sees
 * whether bundles of different updates fit together. The scripts are the bundle "main", which has no other files.
 *
 * @param {string} folder Holds the bundles.
 * @param {readonly string[]} scripts
 */
export function noteReferences(folder, scripts) {
  const bundles = readdirSync(folder).filter((name) => name !== 'main');
  const indexes = new Map(bundles.map((name) => [name, readJson(join(folder, name, 'index.json'))]));
  const holds = (bundle, path) => path in indexes.get(bundle).entries;

  const tables = Object.entries(indexes.get('config').entries).flatMap(([table, { json }]) =>
    Object.values(readJson(join(folder, 'config', json.file))).map((row) => shownBy(table, row)),
  );
  const named = scripts.flatMap((script) =>
    [...script.matchAll(/["'`]([\w/-]+)["'`]/g)].map(([, path]) => path),
  );
  const taken = {
    config: tables.filter((asset) => asset && holds(...asset)),
    main: [...new Set(named)].flatMap((path) =>
      bundles.filter((bundle) => holds(bundle, path)).map((bundle) => [bundle, path]),
    ),
  };
  mkdirSync(join(folder, 'main'), { recursive: true });
  for (const bundle of [...bundles, 'main']) {
    const { pages = {}, entries = {} } = indexes.get(bundle) ?? {};
    const assets = new Map((taken[bundle] ?? []).map(([home, path]) => [path, home]));
    const deps = [...new Set(assets.values())].sort();
    const redirect = [...assets.keys()].sort().flatMap((path) => [path, deps.indexOf(assets.get(path))]);
    const index = { pages, entries, uuids: Object.keys(entries), deps, redirect };
    writeFileSync(join(folder, bundle, 'index.json'), JSON.stringify(index));
  }
}

const readJson = (file) => JSON.parse(readFileSync(file, 'utf8'));
