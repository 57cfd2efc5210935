/*
 * Runs the equipment page's view model against the development server, and checks page state,
 * toasts and server data together. Tests change the role on the server directly and then reload,
 * since the page works from its own copy. The helpers wait until the page can manage again before
 * anything is compared. The last groups compare what the page promises with what the server's own
 * handlers and tables yield, over a thousand pieces each, and check the layout's heights.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { equipmentHandlers } from '../../../devserver/equipment';
import {
  addPiece,
  type Piece,
  pieceRecord,
  randomPiece,
  strengthenedAttributes,
} from '../../../devserver/pieces';
import type { Role } from '../../../devserver/role';
import { TABLES } from '../../../devserver/tables';
import { startPageServer } from '../../../gallery/pageServer';
import { longToDecimalString, numberToLong } from '../../base/longValue';
import { settle } from '../../base/settle';
import { ResourceId } from '../../core/config/constants';
import { ProgressionService } from '../../core/progression';
import { shippedTables } from '../../core/testing/shippedTables';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { text } from '../../core/text/text';
import { accountProtocol } from '../../net/accountProtocol';
import { startTestSession } from '../../net/testing/testSession';
import { PlayerPrefService } from '../../player/playerPref';
import { createEquipmentDataSource } from '../state/dataSource';
import { EQUIPMENT_TABLES, type EquipmentDisplayItem } from '../state/equipmentContracts';
import { equipmentMainAttributes, strengthProbability } from '../state/strengthRules';
import { equipmentLayout } from './equipmentLayout';
import { EquipmentViewModel } from './equipmentViewModel';
import { attributeValue } from './names';
import { equipmentStrengthState } from './strengthState';

let server: ReturnType<typeof startPageServer>;
let session: ReturnType<typeof startTestSession>;
let role: Role;
let page: EquipmentViewModel;
/**
 * Shared by all tests, so its calls are cleared after each one.
 */
const openShop = vi.fn();

beforeEach(async () => {
  silenceConsole();
  server = startPageServer();
  role = server.game.roleOf('42', 1001);
  // Opens the strengthening.
  role.stages.progress.set(1004, { best: 10000, claimed: 0 });
  session = startTestSession({}, server.openSocket);
  // Registered first, because the progression service takes the tables.
  const tables = session.registry.register(shippedTables());
  session.registry.register(
    new ProgressionService(
      tables,
      async () => {},
      () => {},
    ),
  );
  await session.login();
  await until(() => accountProtocol.connected);
  page = new EquipmentViewModel();
  page.initialize({ source: createEquipmentDataSource(), openResourceShop: openShop });
  await idle();
});

afterEach(() => {
  page.dispose();
  server.game.stop();
  session.connection.dispose();
  session.end();
  vi.restoreAllMocks();
  openShop.mockClear();
});

/**
 * Counts turns of settle, not time: it gives up after 2000 and names the condition by its source.
 * A condition that already holds returns without waiting.
 */
async function until(condition: () => boolean): Promise<void> {
  for (let i = 0; i < 2000; i++) {
    if (condition()) return;
    await settle();
  }
  throw new Error(`The condition did not come true: ${condition}`);
}
const idle = () => until(() => page.state.value.canManage);

/** Into the bag on the server and, as any gain, into the client's. */
async function gain(...pieces: (readonly [quality: number, slot?: number])[]): Promise<string[]> {
  // Without a slot the choice is left to randomPiece. The ids come back in the order of the
  // arguments, as strings like those of the page's items.
  const added = pieces.map(([quality, slot]) => addPiece(role, randomPiece(role.game, quality, slot)));
  await reload();
  return added.map(({ id }) => String(id));
}

async function reload(): Promise<void> {
  page.reload();
  // Waits for the reload to begin. Otherwise idle would be satisfied by the state from before it.
  await until(() => !page.state.value.canManage);
  await idle();
}

/** What the player was told meanwhile. */
async function told(act: () => void): Promise<string[]> {
  // Toasts pile up over the whole session, so only those after this point are returned.
  const from = session.toasts.length;
  act();
  // Gives the action a turn to start its work, since an idle page would end the wait below at
  // once.
  await settle();
  await idle();
  return session.toasts.slice(from);
}

/**
 * The server's own object, not a copy: tests write to it to change the piece behind the page's
 * back.
 */
const pieceOf = (id: string): Piece => role.equipment.pieces.get(Number(id))!;
const bag = () => page.state.value.items.map(({ item }) => item!.id);
/**
 * Takes the sequence at the moment of the call, so a confirmation must be open by then.
 */
const confirm = () => page.confirm(page.state.value.confirmation!.sequence, true);

describe('a piece', () => {
  it('is put on in place of another one, and taken off', async () => {
    // Slot 6 is the ring, as the calls with 'ring' below rely on.
    const [ring] = await gain([3, 6]);
    page.showItem(ring!);
    const { panel } = page.state.value;
    expect(panel!.actions.map(({ label }) => label)).toEqual(['分解', '穿戴']);
    expect(await told(() => page.perform('wear'))).toEqual(['操作成功']);
    expect(role.equipment.worn).toContain(Number(ring));
    expect(page.state.value.panel).toBeNull();
    expect(bag()).not.toContain(ring);

    const [better] = await gain([5, 6]);
    page.showItem(better!);
    expect(page.state.value.panel).toMatchObject({ comparison: { item: { id: ring } } });
    expect(page.state.value.panel!.actions.at(-1)!.label).toBe('替换');
    // Turns the panel from the better ring to the worn one, which is what gets taken off.
    page.showSlot('ring');
    await told(() => page.perform('take-off'));
    expect(bag()).toContain(ring);
    expect(await told(() => page.showSlot('ring'))).toEqual(['尚未穿戴戒指']);
  });

  it('is kept from decomposition by its lock', async () => {
    const [sword] = await gain([4, 2]);
    page.showItem(sword!);
    await told(() => page.toggleLock(sword!));
    expect(pieceOf(sword!).locked).toBe(true);
    expect(await told(() => page.perform('decompose'))).toEqual(['装备已锁定，无法分解']);
    await told(() => page.toggleLock(sword!));
    // Not awaited: the question is there as soon as the call returns.
    page.perform('decompose');
    expect(page.state.value.confirmation!.message).toContain('该装备将被消耗');
    await told(confirm);
    expect(bag()).not.toContain(sword);
    expect(page.state.value.reward!.request.items.map(({ name }) => name)).toEqual(['铁矿石', '金币']);
    // The reward has not been closed yet, and until then another operation is turned away as busy.
    expect(await told(() => page.perform('wear'))).toEqual(['正在处理…']);
  });
});

describe('composing', () => {
  beforeEach(() => {
    // Leaves only the pieces each test adds, so that they can be counted. The page learns of it
    // with the reload in gain.
    role.equipment.pieces.clear();
    role.equipment.worn = [];
  });

  it('takes five of one quality by hand, by the fill button, and all at once', async () => {
    // Five of quality 2 share slot 6. The one for slot 7 at index 3, the quality 3 at index 6 and
    // the quality 8 at index 7 are there to be refused or left out.
    const ids = await gain([2, 6], [2, 6], [2, 6], [2, 7], [2, 6], [2, 6], [3, 1], [8, 1]);
    page.showCompose();
    // Three of the four calls are refused: quality 8 is the highest, ids[0] is accepted silently,
    // ids[6] differs from it in quality, and one piece is too few to compose.
    const refused = await told(() => {
      page.toggleMaterial(ids[7]!);
      page.toggleMaterial(ids[0]!);
      page.toggleMaterial(ids[6]!);
      page.perform('compose');
    });
    expect(refused).toEqual([
      '最高品质装备无法继续合成',
      '合成材料必须为同一品质',
      '请选择 5 件同品质装备（5 合 1）',
    ]);
    page.setComposeFilter(0, true);
    // Only fills the places. With five in them the same button composes, which is why it is
    // pressed again below.
    page.perform('fill');
    expect(page.state.value.compose).toMatchObject({ previewSlot: 'ring', fillLabel: '合成', canFill: true });
    await told(() => page.perform('fill'));
    expect(page.state.value.reward!.request.items).toMatchObject([{ quality: 3 }]);
    page.closeReward(page.state.value.reward!.sequence);
    // What is left is one of quality 2, two of quality 3 and one of quality 8, so no quality has
    // five.
    expect(await told(() => page.perform('quick-compose'))).toEqual(['请选择 5 件同品质装备（5 合 1）']);
    // Nine of quality 1 make one better piece and leave four over.
    await gain(...Array.from({ length: 9 }, () => [1] as const));
    page.perform('quick-compose');
    await told(confirm);
    expect(page.state.value.reward!.request.items).toHaveLength(1);
  });

  it('drops materials that were locked or lost meanwhile', async () => {
    const ids = await gain([2], [2], [2], [2], [2]);
    page.showCompose();
    page.perform('fill');
    // Both changes happen on the server alone, after the materials were chosen.
    pieceOf(ids[0]!).locked = true;
    role.equipment.pieces.delete(Number(ids[1]));
    await reload();
    const { materials } = page.state.value.compose!;
    // Free places drop out of the list, so exactly the three untouched pieces remain.
    expect(materials.flatMap(({ item }) => item?.id ?? []).sort()).toEqual(ids.slice(2));
  });
});

describe('strengthening', () => {
  let id: string;
  beforeEach(async () => {
    // Set before gain, whose reload brings the resources to the page as well.
    role.goods.resources.set(ResourceId.IronOre, 100000);
    role.goods.resources.set(ResourceId.Diamond, 1000);
    [id] = (await gain([5, 2])) as [string];
  });
  const strengthen = async (level: number, luck: number) => {
    pieceOf(id).strength = level;
    await reload();
    page.showStrength(id);
    // Replaced only after the window is open. Luck 0 succeeds and 0.9999 fails at the levels used
    // here; the value stays until the mocks are restored after the test.
    vi.spyOn(role.game, 'random').mockReturnValue(luck);
    await told(() => page.strengthen());
    return page.state.value.strength!;
  };

  it('succeeds, fails, and loses a level only where it can', async () => {
    expect((await strengthen(3, 0)).feedback).toMatchObject({ success: true, message: '' });
    expect(pieceOf(id).strength).toBe(4);
    expect((await strengthen(5, 0.9999)).feedback).toMatchObject({ message: '等级保持5级' });
    expect((await strengthen(12, 0.9999)).feedback).toMatchObject({ message: '等级降至11级' });
  });

  it('is raised by advertisements, then by diamonds at the price that was agreed', async () => {
    // Succeeds, so the piece stands at level 13 from here on.
    await strengthen(12, 0);
    for (let left = 5; left > 0; left--) {
      expect(page.state.value.strength).toMatchObject({
        boostMode: 'ad',
        remaining: `今日剩余次数：${left}`,
      });
      // Every boost starts from no extra chance, whatever the one before added.
      pieceOf(id).extraChance = 0;
      expect(await told(() => page.boostStrength())).toEqual(['强化成功率提升成功']);
    }
    pieceOf(id).extraChance = 0;
    await reload();
    // The five advertisements are used up, so this asks for diamonds instead of boosting at once.
    page.boostStrength();
    const asked = page.state.value.confirmation!;
    expect(asked.message).toContain('消耗35钻石');
    await told(confirm);
    expect(pieceOf(id).extraChance).toBeGreaterThan(0);
    page.boostStrength();
    // The question was asked at level 13. It stays open over the reload, but confirming it for a
    // changed piece brings only the toast.
    pieceOf(id).strength = 14;
    await reload();
    expect(await told(confirm)).toEqual(['装备或扩容信息已变化，请重新操作']);
  });

  it('leads to the shop when there is too little ore', async () => {
    role.goods.resources.set(ResourceId.IronOre, 1);
    await reload();
    page.showStrength(id);
    expect(await told(() => page.strengthen())).toEqual(['铁矿石不足']);
    expect(openShop.mock.calls).toEqual([[ResourceId.IronOre]]);
    expect(page.state.value.strength).toBeNull();
  });
});

it('enlarges the bag for the price it names', async () => {
  // Enough for one enlargement: 60 - 50 leaves 10, which does not pay for the next.
  role.goods.resources.set(ResourceId.Diamond, 60);
  await reload();
  page.requestExpansion();
  expect(page.state.value.confirmation!.message).toBe('消耗 钻石 × 50，增加 5 个背包格子？');
  await told(confirm);
  expect(page.state.value.capacity).toMatch(/\/105$/);
  page.requestExpansion();
  expect(await told(confirm)).toEqual(['钻石不足']);
});

it('lists no attribute that the hero has lost, but for the elements', () => {
  const [FIRE, BLOCK] = [3, 19];
  const store = session.registry.require(PlayerPrefService);
  const listed = (value: number) => {
    // Goes straight into the client's store; the server has no part in this test.
    store.updateDisplayAttributes([FIRE, BLOCK].map((id) => ({ id, val: numberToLong(value) })));
    const names = page.state.value.attributeDetails!.lines.map(({ name }) => name);
    return ['火焰攻击', '格挡率'].filter((name) => names.includes(name));
  };
  page.showAttributes();
  // At zero the element stays listed and the block rate disappears.
  expect([listed(500), listed(0)]).toEqual([['火焰攻击', '格挡率'], ['火焰攻击']]);
});

it('begins anew with the next session, and closes everything when it is hidden', async () => {
  await gain([2], [2], [2], [2], [2]);
  page.showCompose();
  page.perform('fill');
  page.perform('quick-compose');
  // Hidden with both the window and its question open, so that both have to go.
  page.hidePage();
  expect(page.state.value).toMatchObject({ compose: null, confirmation: null });
  page.showPage();
  expect(page.state.value.compose).toBeNull();

  page.showCompose();
  session.connection.resetSession();
  await session.login();
  await until(() => accountProtocol.connected);
  await idle();
  expect(page.state.value.compose).toBeNull();
  // The five pieces were kept by the server; only the page's open windows are forgotten.
  expect(bag().length).toBeGreaterThan(4);
});

describe('what is promised is granted', () => {
  /** The main attributes that the server counts with, as a window writes them. */
  const granted = (piece: Piece, { attributes }: EquipmentDisplayItem) => {
    // Looked up by id and listed in the order of the page's attributes, so the two lists can be
    // compared directly.
    const values = new Map(strengthenedAttributes(piece).map(({ id, val }) => [id, String(val)]));
    return attributes.map((attribute) => attributeValue({ ...attribute, value: values.get(attribute.id)! }));
  };

  it('by strengthening, for any piece: its values, its chance, and the level after a failure', async () => {
    // Enough ore for every attempt, so that none fails for want of it.
    role.goods.resources.set(ResourceId.IronOre, 1e9);
    // Qualities run from 1 to 8 in turn, strengths from 0 to 30, extra chances from 0 to 1999.
    const pieces = Array.from({ length: 1000 }, (_, i) => {
      const piece = addPiece(role, randomPiece(role.game, (i % 8) + 1));
      piece.strength = Math.floor(role.game.random() * 31);
      piece.extraChance = Math.floor(role.game.random() * 2000);
      return piece;
    });
    await reload();
    const { state } = page.model;
    const items = new Map(state.value.items.map((item) => [item.id, item]));
    const luck = vi.spyOn(role.game, 'random');
    for (const [i, piece] of pieces.entries()) {
      const item = items.get(String(piece.id))!;
      // Worked out from the items as they were loaded, before the server changes the piece.
      const promised = equipmentStrengthState(item, state.value, false, null);
      expect(promised.attributes.map(({ current }) => current)).toEqual(granted(piece, item));
      expect(equipmentMainAttributes(item).map(attributeValue)).toEqual(granted(piece, item));
      expect(item.affixes.map(({ args }) => args)).toEqual(piece.affixes.map(({ args }) => args.map(String)));
      if (promised.maxed) continue;

      // The worst luck that still succeeds, or the best that fails.
      const chance = strengthProbability(item);
      // Even pieces are to succeed and odd ones to fail, except where the chance is the full 10000
      // and failing is impossible.
      const succeeds = i % 2 === 0 || chance === 10000;
      // Half a step to either side of the limit: a chance of 3000 gives 0.29995 for success and
      // 0.30005 for failure.
      luck.mockReturnValue((chance + (succeeds ? -0.5 : 0.5)) / 10000);
      // Kept now, because the handler changes the piece itself.
      const { strength } = piece;
      const { ret } = equipmentHandlers.equip_strength(role, { id: numberToLong(piece.id) });
      expect(ret === 1).toBe(succeeds);
      if (succeeds) expect(promised.attributes.map(({ next }) => next)).toEqual(granted(piece, item));
      else {
        const kept = text('strength_failure_hint', { level: piece.strength });
        // A hint is due only if the failure really cost a level, and it must name the level that
        // is left.
        expect(promised.failureHint).toBe(piece.strength < strength ? kept : '');
      }
    }
    luck.mockRestore();
    // Combat power is the server's own figure, before and after.
    await reload();
    const fights = new Map(page.model.state.value.items.map(({ id, fight }) => [id, fight]));
    for (const piece of pieces)
      expect(fights.get(String(piece.id))).toBe(longToDecimalString(pieceRecord(piece).fight));
  });

  it('by composing: a better piece, for the slot that was announced, and one for every five', async () => {
    role.equipment.pieces.clear();
    role.equipment.worn = [];
    for (let i = 0; i < 1000; i++) addPiece(role, randomPiece(role.game, (i % 8) + 1));
    await reload();
    page.showCompose();
    const made = () =>
      page.state.value.reward!.request.items.map(({ baseId }) => TABLES.equipment.get(baseId)!);
    for (const { id: quality } of page.state.value.compose!.qualities) {
      // With one slot for all five materials, the slot of the result can be announced beforehand.
      page.setComposeFilter(quality, true);
      page.perform('fill');
      const { previewSlot, canFill } = page.state.value.compose!;
      expect(canFill).toBe(true);
      await told(() => page.perform('fill'));
      expect(made()).toMatchObject([{ quality: quality + 1 }]);
      // Slots count from 1 and the list from 0, so slot 6 is found at index 5.
      expect(Object.values(EQUIPMENT_TABLES)[made()[0]!.slot - 1]).toBe(previewSlot);
      // An open reward would block the next round.
      page.closeReward(page.state.value.reward!.sequence);
    }
    const before = new Map<number, number>();
    for (const { quality } of role.equipment.pieces.values())
      before.set(quality, (before.get(quality) ?? 0) + 1);
    page.perform('quick-compose');
    await told(confirm);
    // Counted from the pieces before the call, so results are not composed again in the same go:
    // 120 of quality 1 give 24 of quality 2. Quality 8 gives nothing.
    const expected = [...before].flatMap(([quality, count]) =>
      quality < 8 ? Array<number>(Math.floor(count / 5)).fill(quality + 1) : [],
    );
    expect(
      made()
        .map(({ quality }) => quality)
        .sort(),
    ).toEqual(expected.sort());
  });
});

// At 1602 the ground is held at 705, so the stage has 705 - 250 = 455. At 1400 four rows still
// fit, with the ground at 1400 - 867 = 533. At 1300 they would put it at 433, below the 520
// required, so one row is given up: 1300 - 756 = 544 leaves 294, more than on the taller page.
it.each([
  [1602, 530, 455],
  [1400, 328, 283],
  [1300, 250, 294],
])(
  'leaves the hero of a page of %i units a height of %i, and more where the bag does not fill it',
  (virtualHeight, portraitHeight, stageHeight) => {
    expect(equipmentLayout({ virtualHeight, contentScale: 1 })).toMatchObject({
      portraitHeight,
      stageHeight,
    });
  },
);
