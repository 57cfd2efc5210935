/*
 * Lays out the shop's cards in sections inside a scroll view and can scroll to a single product.
 * Card nodes are reused by their place in the whole list: onAhead makes hidden ones step by step,
 * and render takes them over, replaces those of the wrong kind and destroys the surplus. While it
 * lays out, render also notes the row and section of each product, and focus finds only what the
 * latest render has noted.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { Component, type Node, type Undo } from '../../engine';
import { ScrollView } from '../../engine/ui';
import { heading, motion, type Row } from '../../ui/kit';
import { ScaleFeedback } from '../../ui/widgets/scaleFeedback';
import { chestCard, goodsCard, type ShopCardActions } from './shopCard';
import type { ShopCard } from './shopPageState';
import { ShopGroup } from './state/shopContracts';

interface Section {
  readonly group: ShopGroup;
  readonly title: TextKey;
  readonly columns: number;
  /** From the middle of one card to the next. */
  readonly pitch: number;
  readonly cardHeight: number;
}

/**
 * The order here is the order on the screen. onAhead and render both walk it, so that a card made
 * ahead stands at the place where render will look for it.
 */
const SECTIONS: readonly Section[] = [
  { group: ShopGroup.Chest, title: 'shop_chests', columns: 2, pitch: 350, cardHeight: 470 },
  { group: ShopGroup.Coins, title: 'shop_coins', columns: 3, pitch: 231, cardHeight: 300 },
  { group: ShopGroup.Resources, title: 'shop_resources', columns: 3, pitch: 231, cardHeight: 300 },
];

const HEADER = 52;
const HEADER_MIDDLE = 18;
const ROW_GAP = 16;
const SECTION_GAP = 24;
/** Seconds to scroll to a product, and until its section shows itself. */
const FOCUS = { scroll: 0.22, pulse: 0.24 } as const;

type CardKind = 'chest' | 'free' | 'paid';

/**
 * A card that is no chest needs at least one button, since the first decides between paid and
 * free.
 */
const kindOf = ({ group, buttons }: ShopCard): CardKind =>
  group === ShopGroup.Chest ? 'chest' : buttons[0]!.currency ? 'paid' : 'free';

/** The shop's cards under their headings, in a list that scrolls. */
export class ShopShelves extends Component {
  actions: ShopCardActions | null = null;
  /** What it will most likely have to show. */
  expected: () => readonly ShopCard[] = () => [];
  private readonly headers = new Map<ShopGroup, Node>();
  private readonly cards: (Row<ShopCard> & { readonly kind: CardKind })[] = [];
  /** Upper edge of the row in which each product stands, and the section it belongs to. */
  private readonly places = new Map<number, { readonly top: number; readonly group: ShopGroup }>();
  private sections = new Map<ShopGroup, Node[]>();
  private readonly feedback = new ScaleFeedback();
  private stopFocus: Undo = () => {};

  override *onAhead(): Generator<void> {
    const cards = this.expected();
    for (const section of SECTIONS) {
      // Made hidden, like the cards below; render shows those that are needed. Each yield ends a
      // step of one card, so the work can be spread out.
      this.header(section).active = false;
      for (const card of cards.filter(({ group }) => group === section.group)) {
        const { node, show } = this.card(this.cards.length, kindOf(card));
        show(card);
        node.active = false;
        yield;
      }
    }
  }

  render(cards: readonly ShopCard[]): void {
    this.places.clear();
    this.sections = new Map();
    let top = 0;
    let used = 0;
    for (const section of SECTIONS) {
      const { group, columns, pitch, cardHeight } = section;
      const own = cards.filter((card) => card.group === group);
      const header = this.header(section);
      header.active = own.length > 0;
      // An empty section takes up no height; its heading is kept, but hidden.
      if (own.length === 0) continue;
      header.y = -top - HEADER_MIDDLE;
      top += HEADER;
      const rowHeight = cardHeight + ROW_GAP;
      const nodes = own.map((card, at) => {
        const { node, show } = this.card(used++, kindOf(card));
        // With three columns the fourth card (at = 3) starts the second row: x is (0 - 1) * 231 =
        // -231, and its top lies 316 lower than that of the first.
        const rowTop = top + Math.floor(at / columns) * rowHeight;
        node.active = true;
        node.set({ x: ((at % columns) - (columns - 1) / 2) * pitch, y: -rowTop - cardHeight / 2 });
        show(card);
        // Every button sells a product of its own, so each id leads to the row of this card.
        for (const { id } of card.buttons) this.places.set(id, { top: rowTop, group });
        return node;
      });
      this.sections.set(group, [header, ...nodes]);
      // Four cards of 300 in three columns take 2 * 316 - 16 + 24 = 640: no row gap after the last
      // row, but a section gap.
      top += Math.ceil(own.length / columns) * rowHeight - ROW_GAP + SECTION_GAP;
    }
    for (const { node } of this.cards.splice(used)) node.destroy();
    this.content.height = top;
  }

  /** Scrolls to a product and pulses its section; false while it is not here. */
  focus(productId: number): boolean {
    const place = this.places.get(productId);
    if (!place) return false;
    this.cancelFocus();
    // Stops one heading's height above the row, so that for a first row the heading is in view
    // too.
    this.scroll.scrollTo(0, place.top - HEADER, FOCUS.scroll);
    const { scale, seconds, times } = motion.pulse;
    // Waits slightly longer than the scrolling takes. The nodes are looked up only then, so a
    // render in between does not leave it with destroyed cards.
    this.stopFocus = this.scheduleOnce(() => {
      for (const node of this.sections.get(place.group) ?? [])
        this.feedback.pulse(node, scale, seconds, times);
    }, FOCUS.pulse);
    return true;
  }

  override onDisable(): void {
    this.cancelFocus();
  }

  private cancelFocus(): void {
    this.stopFocus();
    this.feedback.reset();
  }

  private get scroll(): ScrollView {
    return this.node.getComponent(ScrollView)!;
  }

  private get content(): Node {
    return this.scroll.content!;
  }

  private header({ group, title }: Section): Node {
    const made = this.headers.get(group) ?? this.content.addChild(heading({ key: title }, 500, { gap: 160 }));
    this.headers.set(group, made);
    return made;
  }

  /** The card at this place, made anew when it has to be of another kind. */
  private card(place: number, kind: CardKind): Row<ShopCard> {
    const standing = this.cards[place];
    // Cards of different kinds are built differently, so only one of the same kind can be filled
    // anew.
    if (standing?.kind === kind) return standing;
    standing?.node.destroy();
    // Looks up the actions at the moment of a click, because cards may be made before the view has
    // set them.
    const actions: ShopCardActions = {
      detail: (id) => this.actions?.detail(id),
      purchase: (id) => this.actions?.purchase(id),
    };
    const row = kind === 'chest' ? chestCard(actions) : goodsCard(kind === 'paid', actions);
    this.content.addChild(row.node);
    this.cards[place] = { ...row, kind };
    return row;
  }
}
