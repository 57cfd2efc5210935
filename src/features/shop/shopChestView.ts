import { clamp } from '../../base/clamp';
import { BindViewModel } from '../../core/models';
import type { Observable } from '../../core/observable';
import type { Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { fitWidth, setText, textOf } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import type { DrawButton } from './drawButton';
import type { DropTable } from './dropTable';
import type { ShopChestState, ShopPageState } from './shopPageState';
import type { ChestPicture } from './shopPictures';
import { isDeluxe } from './state/shopTexts';

export interface ShopChestParameters {
  readonly state: Observable<ShopPageState | null>;
  readonly action: (id: string) => void;
  readonly closeChest: () => void;
}

const TITLES = { normal: '#54baf4', deluxe: '#cd77fc' } as const;
const TITLE_WIDTH = 510;
const PITY_WIDTH = 560;
/** How far the drop table stays above the lower edge of the screen: it must not cover the buttons. */
const CONTROLS = 415;

/** Where the chest stands in the picture of the hall, from its upper edge. */
const PEDESTAL = 752;
/** And from the middle of everything that shrinks on short screens. */
const CHEST_FOOT = 15;

/** One kind of chest: what it promises, what can be in it, and buttons to open one or ten. */
@BindViewModel(PresentedViewModel)
export class ShopChestView extends ViewBase<PresentedViewModel, ShopChestParameters> {
  layout!: PageLayout;
  background!: Node;
  halls!: { readonly normal: SpriteFrame; readonly deluxe: SpriteFrame };
  display!: Node;
  chest!: ChestPicture;
  titleLabel!: Node;
  question!: Node;
  pity!: Node;
  drops!: DropTable;
  remaining!: Node;
  hint!: Node;
  draws!: readonly DrawButton[];

  protected override onCreate(): void {
    const { param, layout } = this;
    this.question.on('click', () => param.action('probability'));
    for (const draw of this.draws) draw.onDraw = (id) => param.action(id);
    layout.onFit = () => this.fit();
    followCalmly(
      this,
      param.state,
      (state) => state?.busy === true,
      (state) => {
        this.node.active = !!state?.chest;
        if (state?.chest) this.render(state.chest, state.hint);
      },
    );
  }

  private render(chest: ShopChestState, hint: string): void {
    const kind = isDeluxe(chest) ? 'deluxe' : 'normal';
    this.background.getComponent(Sprite)!.frame = this.halls[kind];
    this.chest.show(chest);
    const { titleLabel, pity } = this;
    setText(titleLabel, chest.title);
    textOf(titleLabel)!.color = TITLES[kind];
    fitWidth(titleLabel, TITLE_WIDTH);
    this.question.x = (titleLabel.width * titleLabel.scaleX) / 2 + 16 + this.question.width / 2;
    const words = pity.child('Label')!;
    setText(words, chest.pityRichText);
    fitWidth(words, PITY_WIDTH);
    pity.active = chest.pity !== '' && !chest.probabilityVisible;
    this.drops.node.active = chest.probabilityVisible;
    this.drops.render(chest.probabilities);
    setText(this.remaining, chest.remaining);
    setText(this.hint, hint);
    for (const [at, draw] of this.draws.entries()) draw.render(chest.draws[at]!);
    this.fit();
  }

  private fit(): void {
    const { display, background, drops, question } = this;
    const height = this.node.height;
    const scale = clamp((height - 410) / 1080, 0.45, 1);
    display.setScale(scale);
    const titleEnd = this.titleLabel.y - 30;
    // The table hangs below the title in its full size, and lifts everything when it would reach the buttons.
    const needed = CONTROLS - height / 2 + drops.node.height + 8 - titleEnd * scale;
    const wanted = 0.04 * height + 80 * (1 - scale);
    display.y = drops.node.active ? Math.max(wanted, needed) : wanted;
    drops.place(question.x * scale, display.y + titleEnd * scale - 8);

    const cover = Math.max(1, height / background.height) * 1.01;
    background.setScale(cover);
    const top = display.y - CHEST_FOOT * scale + PEDESTAL * cover;
    background.y = Math.max(top, height / 2) - (background.height * cover) / 2;
  }
}
