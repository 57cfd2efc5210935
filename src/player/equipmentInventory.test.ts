/*
 * Checks how EquipmentInventory merges full lists and changes, which pieces count as new, and what
 * survives a lost connection as opposed to a reset. Each test drives one inventory through a
 * sequence, so later expectations build on earlier steps.
 */
import { expect, test } from 'vitest';
import { decimalStringToLong } from '../base/longValue';
import { EquipmentInventory } from './equipmentInventory';

const id = decimalStringToLong;
const ids = (inventory: EquipmentInventory) => inventory.list.map((piece) => piece.id!.low);

test('changes keep the order of the bag, and only what an update adds is new', () => {
  const inventory = new EquipmentInventory();
  const held = { id: id('1'), main_attr: [{ id: 1, val: id('5') }] };
  inventory.applyInfo({ list: [held, { id: id('2') }], size: 2 });
  // Changes the message after it was applied: the held 5 must stay, which needs a copy down to the
  // nested Long.
  held.main_attr[0]!.val.low = 99;
  expect(inventory.list[0]).toMatchObject({
    main_attr: [{ val: { low: 5 } }],
    affix_list: [],
    strength_lv: 0,
  });
  expect(inventory.hasNew).toBe(false);

  // Piece 2 is already held, so adding it again is no news; without a size in the message the old
  // 2 stays, although three pieces are listed.
  inventory.update({
    add_list: [{ id: id('2'), quality: 4 }, { id: id('12') }],
    update_list: [{ id: id('1') }],
  });
  expect([ids(inventory), inventory.size]).toEqual([[1, 2, 12], 2]);
  expect([inventory.isNew('2'), inventory.isNew('12')]).toEqual([false, true]);

  // A size of 0 is a value and replaces the 2, unlike a missing one.
  inventory.update({ add_list: [{ id: id('13') }], del_list: [id('12')], size: 0 });
  expect([ids(inventory), inventory.size, inventory.isNew('12')]).toEqual([[1, 2, 13], 0, false]);
  // The full list no longer has piece 13, so its mark as new goes too.
  inventory.applyInfo({ list: [{ id: id('14') }] });
  expect(inventory.hasNew).toBe(false);
});

test('a lost connection ends what was pending and keeps the pieces in view', () => {
  const inventory = new EquipmentInventory();
  inventory.applyInfo({ list: [{ id: id('1') }], capacity: 100 });
  inventory.beginStrength('1', 'strengthen');
  inventory.lockPending = { id: '1', locked: true };
  inventory.invalidate();
  expect(inventory).toMatchObject({ ready: false, strengthPending: null, lockPending: null, capacity: 100 });
  expect(inventory.list).toHaveLength(1);
  inventory.reset();
  expect(inventory).toMatchObject({ list: [], capacity: 0 });
});
