/*
 * Checks how ids are looked up in the item tables, here served from memory, and how icon names
 * become paths.
 */
import { afterEach, expect, it } from 'vitest';
import { Context } from '../../core/serviceContainer';
import { TableReaderBase, TableReaderService } from '../../core/tableReader';
import { itemIconPath, readItemCatalog, readItemPresentation } from './itemPresentation';

const files: Record<string, object> = {
  base_resource: { 101: { id: 101, name: '金币', quality: 2, icon: 'icon_jinbi' } },
  base_item: { 101: { id: 101, name: '假币' }, 7: { id: 7 } },
  base_equip_7: { 9: { id: 9, name: '旧靴' } },
};

class Files extends TableReaderBase {
  override async read(_bundle: string, path: string): Promise<unknown> {
    // Paths arrive with one character before the table name; a table not listed above counts as
    // empty.
    return files[path.slice(1)] ?? {};
  }
}

afterEach(() => void Context.beginSceneScope());

it('shows an id as the first table knows it', async () => {
  // No table reader is registered yet, so there is nothing to look in.
  expect(await readItemPresentation(101)).toBeNull();
  const options = { TableReaderClass: Files, bundleName: 'config', pathPrefix: '' };
  Context.getContainer().register(new TableReaderService(options));
  expect(await readItemPresentation(101)).toMatchObject({
    name: '金币',
    quality: 2,
    kind: 'resource',
    icon: 'icon/res/icon_jinbi',
  });
  expect(await readItemPresentation(7)).toMatchObject({ name: '7', quality: 1, kind: 'item', icon: '' });
  expect(await readItemPresentation(8)).toBeNull();
  const catalog = await readItemCatalog();
  // Id 101 is in two tables: the lookup above stops at the first, while the catalog lets the later
  // one overwrite it in place.
  expect([...catalog.values()].map((item) => item.name)).toEqual(['假币', '7', '旧靴']);
});

// The last one loses /spriteFrame first, then the .png that this bares, and gets its folder in
// front.
it.each([
  [undefined, ''],
  ['icon_jinbi', 'icon/item/icon_jinbi'],
  ['icon\\item\\a.png', 'icon/item/a'],
  ['set/b.png/spriteFrame', 'icon/item/set/b'],
])('finds the icon of %s', (icon, path) => {
  expect(itemIconPath(icon, 'item')).toBe(path);
});
