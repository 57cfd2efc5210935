/*
 * Opens a playable battle made from the tables and, once it is left, a page from which the next
 * one starts. Each switch goes through `change`, which covers the screen, destroys what the layer
 * held and makes the new content before uncovering it. `openBattle` hands the stage to a
 * `BattleScreen` together with a local reporter, which adds up gold and prizes, and an
 * advertisement that gives out the reporter's settled rewards once more. Leaving the battle leads
 * to `offerAnother`, whose button calls `start` with the same stage.
 */
import { Context } from '../../core/serviceContainer';
import { TableReaderService } from '../../core/tableReader';
import { Node } from '../../engine';
import { assets, frame, Prefab } from '../../engine/assets';
import { loadEquipmentAppearanceResolver } from '../../equipment/items/appearanceResolver';
import { readItemPresentation } from '../../equipment/items/itemPresentation';
import { battleSeed } from '../../modes/admission/stageAdmission';
import '../../shell/windows/rewardPopupPrefab';
import { art, button, colorField, colors, picture, put } from '../../ui/kit';
import type { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { ScreenTransition } from '../../ui/widgets/screenTransition';
import type { BattleReporter } from '../sim/application';
import type { RewardItem } from '../sim/ports';
import { BattleScreen } from '../view/battleScreen';
import '../view/battleScreenPrefab';
import type { BattleRewardAdvertisement } from '../view/battleScreenContext';
import '../view/settlementPrefab';
import { DEMO_HERO } from './demoHero';
import { type DemoHero, type DemoStage, readDemoStage } from './demoStage';

// A battle out of the tables, until the road's own screens open it.

const GOLD = 101;
const EXPERIENCE = 200;

/** Pieces that the boss leaves behind, with their pictures. */
const PIECES: readonly (readonly [baseId: number, icon: string])[] = [
  [12051, 'sword_3'],
  [13031, 'shield_2'],
  [17041, 'necklace_2'],
];

/**
 * An item without a presentation is shown with its id as name and quality 1. An icon passed in
 * wins over the item's own.
 */
async function rewardOf(baseId: number, count: number, icon?: string): Promise<RewardItem> {
  const item = await readItemPresentation(baseId);
  return {
    baseId,
    name: item?.name ?? String(baseId),
    count: String(count),
    quality: item?.quality ?? 1,
    level: 0,
    icon: icon ?? item?.icon,
  };
}

/** What a server would keep of the battle. */
class DemoReporter implements BattleReporter {
  /**
   * Filled by `settle` and read by the advertisement, so it is empty until the battle is settled.
   */
  rewards: readonly RewardItem[] = [];
  private gold = 0;

  constructor(private readonly stage: DemoStage) {}

  async killed(externalId: string): Promise<readonly RewardItem[]> {
    // A monster that the stage does not know carries 0 gold, and still yields one entry with that
    // count.
    const gold = this.stage.gold.get(externalId) ?? 0;
    this.gold += gold;
    return [await rewardOf(GOLD, gold)];
  }

  async settle({ outcome }: { readonly outcome: string }): Promise<readonly RewardItem[]> {
    const won = outcome === 'victory';
    const { pass_reward, pass_reward_40, pass_reward_80 } = this.stage.row;
    const prizes = [...pass_reward, ...pass_reward_40, ...pass_reward_80, { id: EXPERIENCE, num: 120 }];
    // Collected gold is paid after a defeat too. Prizes with the same id are added to it, so each
    // id shows up once: 30 collected and a prize of 100 give one entry of 130.
    const sums = new Map(this.gold > 0 ? [[GOLD, this.gold]] : []);
    for (const { id, num } of won ? prizes : []) sums.set(id, (sums.get(id) ?? 0) + num);
    // `Promise.all` keeps the order: collected gold first if there is any, then prizes as they
    // first appear in the lists, then the pieces, one of each.
    this.rewards = await Promise.all([
      ...[...sums].map(([id, num]) => rewardOf(id, num)),
      ...(won ? PIECES : []).map(([id, icon]) => rewardOf(id, 1, `icon/equipment/${icon}`)),
    ]);
    return this.rewards;
  }

  dispose(): void {}
}

/** Three a visit, and nobody has to watch them. */
class DemoAdvertisement implements BattleRewardAdvertisement {
  /**
   * Static, so that the count runs on from battle to battle although each one gets a new object.
   */
  private static left = 3;

  constructor(private readonly reporter: DemoReporter) {}

  remaining(): number {
    return DemoAdvertisement.left;
  }

  async load(): Promise<void> {}

  subscribe(): () => void {
    return () => {};
  }

  async claim(): Promise<readonly RewardItem[]> {
    DemoAdvertisement.left--;
    return this.reporter.rewards;
  }

  dispose(): void {}
}

/** Puts one battle after another on the screen. */
export class DemoBattle {
  private readonly layer: Node;

  constructor(
    private readonly views: ViewService,
    private readonly hero: DemoHero = DEMO_HERO,
  ) {
    this.layer = views.getLayerNode(ViewType.FULL);
  }

  /** Ends when the battle can be seen. */
  start(stageId = 1010): Promise<void> {
    return this.change(() => this.openBattle(stageId));
  }

  /** What was there goes and what comes is made behind a cover. */
  private async change(make: () => Promise<void>): Promise<void> {
    const cover = ScreenTransition.create(this.views.getLayerNode(ViewType.LOADING));
    await cover.cover();
    // The loop runs over a copy, so changes to `children` during the destruction cannot make it
    // skip a node.
    for (const old of [...this.layer.children]) old.destroy();
    try {
      await make();
    } finally {
      // Standing in `finally`, this lifts the cover even when making the content failed; the error
      // still reaches the caller.
      await cover.reveal();
    }
  }

  private async openBattle(stageId: number): Promise<void> {
    const tables = Context.getService(TableReaderService)!;
    // The result of the 'common' bundle is dropped: it only has to be loaded before the screen is
    // made.
    const [bundle, stage, looks] = await Promise.all([
      assets.loadBundle('battle'),
      readDemoStage(tables, stageId, this.hero),
      loadEquipmentAppearanceResolver(tables),
      assets.loadBundle('common'),
    ]);
    const prefab = await bundle.load('prefab/BattleScreen', Prefab);
    const screen = this.layer.addChild(prefab.instantiate()).getComponent(BattleScreen)!;
    const reporter = new DemoReporter(stage);
    // The id is the current time in milliseconds and the seed is derived from it, so a battle
    // started later gets its seed from another id.
    const battleId = String(Date.now());
    await screen.open(
      { load: async () => stage.definition },
      { battleId, stageId, seed: battleSeed(battleId), localPlayerId: '1' },
      {
        combatPower: stage.combatPower,
        reporter,
        rewardAdvertisement: new DemoAdvertisement(reporter),
        onExit: () => void this.change(() => this.offerAnother(stageId)),
      },
      this.views,
      looks.resolve(this.hero.equipment),
    );
  }

  private async offerAnother(stageId: number): Promise<void> {
    const { width, height } = this.layer;
    const page = this.layer.addChild(new Node('Again', { width, height }));
    page.addChild(picture(frame('battle', 'map/tile-2'), { width, height: Math.max(height, 1602) }));
    page.addChild(colorField(colors.dim, { width, height, opacity: 150 }));
    page.addChild(picture(art('logo'), { y: 190 }));
    const start = { name: 'Again', text: { key: 'fight_start' }, width: 360, height: 116, size: 40 } as const;
    const again = () => void this.start(stageId);
    // The left edge is half of the width that remains: on a layer 750 wide, (750 - 360) / 2 = 195
    // centres the button.
    put(page, button('primary', { ...start, onClick: again }), (width - 360) / 2, height / 2 + 20);
  }
}
