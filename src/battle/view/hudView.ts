/*
 * Binds the nodes of the battle screen to a view model: taps become calls on it, and each new
 * state is drawn by `render`. Drawing compares the state with the one drawn before, so costly
 * updates are skipped when nothing changed. `onLoad` builds the listeners and slot bindings, and
 * `bind` subscribes only once that is done, whichever of the two comes first. Besides the last
 * state, the view remembers the number of arcanes it laid out and the last warning it took up.
 */
import { observe } from '../../core/observable';
import { Component, type Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import { SkillIcon } from '../../shell/items/skillIcon';
import { icon, setAvailable, setCooldown, setProgress, setText, textOf } from '../../ui/kit';
import type { TransientBanner } from '../../ui/widgets/transientBanner';
import type { BattleUIViewModel } from './battleUiViewModel';
import type { BattleHudProjection, BattleHudSlotState } from './hudState';

interface SlotBinding {
  readonly node: Node;
  readonly icon: SkillIcon;
}

const WARNING_SECONDS = 1.5;
/** Of the words about a hero that is no more. */
const FALLEN_OPACITY = 130;
const MARKER = { lit: '#ffffff', unlit: '#606777' } as const;
/** The row of arcanes, above the bottom edge. */
const ARCANES = { pitch: 82, y: 325 } as const;

/** Draws what the projection says and hands taps on. */
export class BattleHudView extends Component {
  warning!: TransientBanner;
  /**
   * The slot lists must be filled before `onLoad`, which makes the bindings from them once.
   */
  skillSlots: readonly Node[] = [];
  arcaneSlots: readonly Node[] = [];
  waveMarkers: readonly Node[] = [];
  /** One for each slot; only their number matters. */
  skillIds: readonly number[] = [10100, 10300, 10500, 10700, 10800];
  arcaneIds: readonly number[] = [20001, 20002, 20003, 20004, 20005, 20006, 20007, 20008];

  private viewModel: BattleUIViewModel | null = null;
  private loaded = false;
  /**
   * Ends the current subscription. It starts as an empty function, so `bind` and `onDestroy` can
   * call it without asking whether one exists.
   */
  private stop = () => {};
  private skills: readonly SlotBinding[] = [];
  private arcanes: readonly SlotBinding[] = [];
  /**
   * Nodes by path, so that repeated drawing does not search the tree again. A node found here must
   * not be replaced during the view's life.
   */
  private readonly nodes = new Map<string, Node>();
  /**
   * The state the nodes show now; null before the first drawing, which makes the comparisons
   * against it see a difference. It is kept on a second `bind`, because it describes the nodes and
   * not the view model.
   */
  private last: BattleHudProjection | null = null;
  /**
   * No real count is -1, so the first drawing lays out the row.
   */
  private arcaneCount = -1;
  private playedWarning = 0;

  override onLoad(): void {
    this.onTap('Bottom/Auto', (viewModel) => viewModel.toggleAuto());
    this.onTap('Bottom/Footer/Speed', (viewModel) => viewModel.cycleSpeed());
    this.onTap('Bottom/Footer/Settings', (viewModel) => viewModel.openSettings());
    this.onTap('Modal/Panel/Close', (viewModel) => viewModel.closeSettings());
    this.onTap('Modal/Panel/Shake', (viewModel) => viewModel.toggleShake());
    this.onTap('Modal/Panel/Exit', (viewModel) => void viewModel.exit());
    // The slot's place is passed on, not a skill id, so the listener stays right when another
    // skill moves into the slot.
    this.skills = this.skillSlots.map((node, i) => this.bindSlot(node, (viewModel) => viewModel.castSlot(i)));
    this.arcanes = this.arcaneSlots.map((node, i) =>
      this.bindSlot(node, (viewModel) => viewModel.inspectArcane(i)),
    );
    this.loaded = true;
    // Completes a `bind` that came before loading and could only store the view model.
    if (this.viewModel) this.bind(this.viewModel);
  }

  override onDestroy(): void {
    this.stop();
    this.viewModel = null;
    this.last = null;
  }

  /** Before or after loading. */
  bind(viewModel: BattleUIViewModel): void {
    // Without this, a second `bind` would leave the former view model drawing into the same nodes.
    this.stop();
    this.viewModel = viewModel;
    if (this.loaded) this.stop = observe(viewModel.state, (state) => this.render(state));
  }

  private at(path: string): Node {
    const node = this.nodes.get(path) ?? this.node.find(path);
    if (!node) throw new Error(`Battle HUD binding missing: ${path}`);
    this.nodes.set(path, node);
    return node;
  }

  private write(path: string, words: string): void {
    const node = this.at(path);
    // `render` calls this for every label on every state, so a label that already has the words is
    // left alone.
    if (textOf(node)?.text !== words) setText(node, words);
  }

  private onTap(path: string, act: (viewModel: BattleUIViewModel) => void): void {
    this.listen(this.at(path), act);
  }

  private listen(node: Node, act: (viewModel: BattleUIViewModel) => void): void {
    node.on('click', () => {
      // The view model is looked up at the tap, so listeners survive a new `bind` and do nothing
      // before the first one or after destruction.
      if (this.viewModel) act(this.viewModel);
    });
  }

  private bindSlot(node: Node, act: (viewModel: BattleUIViewModel) => void): SlotBinding {
    this.listen(node, act);
    const holder = node.child('Icon');
    const image = holder?.getComponent(Sprite);
    if (!holder || !image) throw new Error(`Battle HUD binding missing: ${node.name}/Icon`);
    return { node, icon: holder.addComponent(SkillIcon, { image }) };
  }

  private render(state: BattleHudProjection): void {
    const { last } = this;
    this.showWarning(state);
    this.showFigures(state);

    if (state.automatic !== last?.automatic)
      this.at('Bottom/Auto/Disc/Fill').getComponent(Sprite)!.frame = icon(
        state.automatic ? 'auto-on' : 'auto-off',
      );
    this.at('Bottom/Auto').active = state.skills.some(({ visible }) => visible);
    this.write('Bottom/Auto/Name', state.autoTitle);
    this.write('Bottom/Footer/Speed/Name', state.speed);
    this.write('Modal/Panel/Shake/Name', state.shake);
    this.write('Bottom/Hint', state.hint);
    this.at('Bottom/Hint').active = state.hint !== '';
    for (const [i, marker] of this.waveMarkers.entries()) {
      const lit = state.markers[i];
      if (lit !== last?.markers[i]) marker.getComponent(Sprite)!.color = lit ? MARKER.lit : MARKER.unlit;
    }

    for (const [i, binding] of this.skills.entries()) {
      const slot = state.skills[i];
      if (slot) renderSlot(binding, slot, last?.skills[i]);
    }
    this.showArcanes(state, last);
    this.showModal(state);
    // Must come last: `showFigures` reads `this.last` itself, and an earlier assignment would make
    // it compare the state with itself and draw nothing.
    this.last = state;
  }

  /** Waits for open panels and never starts anew while it is shown. */
  private showWarning({ warningSequence, settlement, modal }: BattleHudProjection): void {
    const { warning } = this;
    // Sequence 0 forgets what was played, so a following 1 counts as new again.
    if (warningSequence === 0) this.playedWarning = 0;
    // Returns before the sequence is noted, which is what makes a warning wait. With sequence 1
    // and an open modal, `playedWarning` stays 0; once the modal closes, 1 differs from 0 and the
    // banner plays. A warning cut off halfway by a panel was already noted and does not resume.
    if (warningSequence === 0 || settlement || modal.visible) {
      warning.hide();
      return;
    }
    if (warningSequence === this.playedWarning) return;
    // Noted even if the banner is still showing, so a warning that arrives meanwhile is dropped
    // instead of played afterwards.
    this.playedWarning = warningSequence;
    if (!warning.node.active) warning.play(WARNING_SECONDS);
  }

  private showFigures(state: BattleHudProjection): void {
    const { last } = this;
    if (state.fallen !== last?.fallen) this.showLife(!state.fallen);
    if (state.hpRatio !== last?.hpRatio) setProgress(this.at('Bottom/Footer/Health'), state.hpRatio);
    if (state.progressRatio !== last?.progressRatio)
      setProgress(this.at('Header/Progress'), state.progressRatio);
    this.write('Bottom/Footer/Health/Value', state.health);
    this.write('Bottom/Footer/Player', state.player);
    this.write('Bottom/Footer/Level', state.level);
    this.write('Bottom/Footer/Power', state.power);
    this.write('Header/Title', state.stage);
    this.write('Header/Waves', state.waves);
  }

  /**
   * Greys the pictures and the auto button and fades the labels. 'Level' is in both lists: its
   * sprites turn grey and the node itself fades.
   */
  private showLife(alive: boolean): void {
    const footer = this.at('Bottom/Footer');
    const pictures = ['Frame', 'Portrait', 'Level'].map((name) => footer.child(name)!);
    for (const node of [...pictures, this.at('Bottom/Auto')])
      for (const sprite of node.getComponentsInChildren(Sprite)) sprite.grey = !alive;
    for (const path of ['Health/Value', 'Level', 'Player', 'Power'])
      footer.find(path)!.opacity = alive ? 255 : FALLEN_OPACITY;
  }

  private showArcanes({ arcanes }: BattleHudProjection, last: BattleHudProjection | null): void {
    const count = arcanes.filter(({ visible }) => visible).length;
    for (const [i, binding] of this.arcanes.entries()) {
      const slot = arcanes[i];
      if (!slot) continue;
      renderSlot(binding, slot, last?.arcanes[i]);
      // Centres the row on x = 0. With 3 visible arcanes the slots stand at -82, 0 and 82; with 2
      // at -41 and 41. The slot index serves as the place in the row, so visible arcanes are
      // expected to come first.
      if (count !== this.arcaneCount)
        binding.node.setPosition(ARCANES.pitch * (i - (count - 1) / 2), ARCANES.y);
    }
    // Set after the loop, since every slot has to be compared with the old count.
    this.arcaneCount = count;
  }

  private showModal({ modal }: BattleHudProjection): void {
    this.write('Modal/Panel/Title', modal.title);
    this.write('Modal/Panel/Message', modal.message);
    this.at('Modal/Panel/Message').active = modal.message !== '';
    this.at('Modal/Panel/Close').active = modal.close;
    this.at('Modal/Panel/Shake').active = modal.shake;
    this.at('Modal/Panel/Exit').active = modal.exit;
    this.at('Modal').active = modal.visible;
  }
}

/** Touches only what changed: cooldowns run in every tick. */
function renderSlot(
  { node, icon }: SlotBinding,
  slot: BattleHudSlotState,
  last: BattleHudSlotState | undefined,
): void {
  node.active = slot.visible;
  // `last` is undefined on the first drawing, so even empty strings count as a change and the slot
  // is drawn in full.
  const isAnother = slot.icon !== last?.icon || slot.title !== last?.title;
  if (isAnother) icon.render(slot.visible ? slot.icon : '', slot.title, true);
  const name = node.child('Name');
  if (name && slot.title !== last?.title) setText(name, slot.title);
  if (slot.fill !== last?.fill || slot.cooldown !== last?.cooldown)
    setCooldown(node, slot.fill, slot.cooldown);
  // A new occupant has just been rendered into the same sprite, so its availability is set again
  // even when `enabled` is unchanged.
  if (isAnother || slot.enabled !== last?.enabled) {
    setAvailable(node, slot.enabled);
    for (const sprite of [node.child('Frame')?.getComponent(Sprite), icon.image])
      if (sprite) sprite.grey = !slot.enabled;
  }
  const level = node.child('Level');
  if (!level || slot.level === last?.level) return;
  setText(level, slot.level);
  level.active = slot.level !== '';
}
