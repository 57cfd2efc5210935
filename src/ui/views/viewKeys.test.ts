/*
 * Checks the table of screens against the game's data: no two keys may share bundle and path, and
 * each screen named by the feature and guide tables must have a key.
 */
import { expect, it } from 'vitest';
import features from '../../data/base_func_open.json';
import guide from '../../data/base_guide.json';
import { ViewKeys } from './viewKeys';

it('knows every screen that the feature and guide tables name', () => {
  const screens = new Set(Object.values(ViewKeys).map(({ bundle, path }) => `${bundle}:${path}`));
  expect(screens.size).toBe(Object.keys(ViewKeys).length);
  const named = [
    ...Object.values(features).flatMap((row) =>
      row.ui_bindings.map(({ bundle, view_path }) => `${bundle}:${view_path}`),
    ),
    ...Object.values(guide).map((step) => `${step.ui_bundle}:${step.ui_path}`),
  ];
  // Compared as a list, so that a failure prints the unknown screens.
  expect(named.filter((screen) => !screens.has(screen))).toEqual([]);
});
