import { clamp } from '../../base/clamp';
import { Node, stopTweensOf } from '../../engine';
import { Skeleton, type TrackEntry } from '../../engine/spine';
import { type Channels, type Color, channels, Graphics, Label, rgba } from '../../engine/ui';
import type { BattleEntitySnapshot } from '../sim/snapshot';
import { BattleRank, BattleTeamId, isStrong } from '../sim/vocabulary';
import type { BattlePlayback } from './actorAnimation';
import { projectBattleActorHealth, projectBattleActorName } from './actorTexts';
import type { SpineBattleAssetPort } from './assetPreloading';
import type { SpawnPayload } from './battleEvents';
import { BattleHitRecoil, BattleModelHitPulse } from './battleFeel';
import type { BattleDisplayLayers } from './displayLayers';
import { CLONE_COLOR } from './effectPrefabs';
import { createFootShadow, footShadowWidth, MODEL_SCALE } from './footShadow';
import { BATTLE_VIEW, discard, viewX, viewY } from './viewSpace';

/** Figures are drawn this high, in skeleton units. */
const USUAL_TOP = 450;

/** Heads stay clear of what stands above them. */
const ANNOTATION_GAP = 12;

/** Shows a full bar 84 units wide. */
const BAR_SCALE = 84 / 136;

/** Limbs flow from one clip into the next instead of jumping, yet so fast that no blow comes late. */
const BLEND_SECONDS = 0.08;

/** In a crowd the hero is struck all the time, and would be red all the time. */
const HERO_FLUSH_PAUSE = 1;

const NAME_COLOR = rgba(235, 240, 255);
const BAR_BACK = rgba(45, 48, 58, 230);
const OWN_HEALTH = rgba(65, 210, 115);
const FOE_HEALTH = rgba(235, 75, 75);
const TEXT_OUTLINE = rgba(20, 18, 28);
const HEALTH_OUTLINE = rgba(20, 18, 28, 130);

export interface BattleActorView {
  readonly root: Node;
  readonly shadow: Node;
  /** Name and health; hidden where others stand before it. */
  readonly annotationRoot: Node;
  /** How high they begin above the feet. */
  readonly annotationY: number;
  readonly skeleton: Skeleton;
  readonly healthBar: Graphics;
  readonly healthLabel: Label;
  readonly nameLabel: Label;

  // What was drawn last.
  healthRatio: number;
  healthText: string;
  healthValue: number;
  maxHealthValue: number;
  shieldValue: number;

  /** Of a summoned copy, from its first drawing on. */
  summonColor: Readonly<Channels> | undefined;
  /** When it last struck other than with its weapon or a skill. */
  blastTick: number;

  readonly baseScale: number;
  /** Top and width of the model in skeleton units. */
  readonly modelTop: number;
  readonly modelWidth: number;
  readonly team: BattleTeamId;
  readonly targetRank: BattleRank;
  readonly hitPulse: BattleModelHitPulse;
  readonly recoil: BattleHitRecoil;
  facing: number;
  moving: boolean;

  currentAnimation: string;
  /** Rises with each clip, so that the end of an earlier one means nothing any more. */
  animationSerial: number;
  attackPlaying: boolean;
  currentAttackKind: 'normal' | 'skill' | undefined;
  currentAttackId: number | undefined;
  currentEntry: TrackEntry | null;
  currentAttackSegment: number;
  currentAttackPhase: number;
  actionLockSeconds: number;

  /** Seconds left of the drop after a teleport, and how high it began. */
  teleportRemaining: number;
  teleportHeight: number;
  dying: boolean;
  deathRemainingSeconds: number;
}

export type ActorData = Omit<SpawnPayload, 'entityId'> | BattleEntitySnapshot;

/** Monsters of the normal rank are not all of one size. */
const RANK_MODEL_SCALE: Readonly<Record<BattleRank, () => number>> = {
  [BattleRank.Normal]: () => 0.95 + 0.1 * Math.random(),
  [BattleRank.Elite]: () => 1.5,
  [BattleRank.SuperElite]: () => 1.5,
  [BattleRank.Summon]: () => 1,
  [BattleRank.Boss]: () => 1,
  [BattleRank.Leader]: () => 1,
};

const positive = (value: number | undefined, otherwise: number) =>
  value !== undefined && Number.isFinite(value) && value > 0 ? value : otherwise;

function addActorLabel(parent: Node, name: string, text: string, fontSize: number, color: Color): Label {
  const node = parent.addChild(new Node(name, { width: 360, height: Math.ceil(1.4 * fontSize) }));
  return node.addComponent(Label, {
    text,
    fontSize,
    lineHeight: Math.ceil(1.25 * fontSize),
    color,
    weight: 700,
    fit: 'shrink',
    outlineColor: TEXT_OUTLINE,
    outlineWidth: 2,
  });
}

function addActorGraphics(parent: Node, name: string): Graphics {
  return parent.addChild(new Node(name)).addComponent(Graphics);
}

/** Name and health above the head. */
function createAnnotation(layer: Node, id: number, data: ActorData, team: BattleTeamId, top: number) {
  const annotationRoot = layer.addChild(new Node(`ActorText-${id}`, BATTLE_VIEW));
  const nameLabel = addActorLabel(
    annotationRoot,
    'Name',
    projectBattleActorName({ ...data, team }, `#${id}`),
    17,
    NAME_COLOR,
  );
  nameLabel.node.set({ width: team === BattleTeamId.Player ? 92 : 240, height: 30, y: top + 24 });

  const back = addActorGraphics(annotationRoot, 'HealthBarBackground');
  back.fillColor = BAR_BACK;
  back.rect(0, 0, 140, 12).fill();
  back.node.set({ x: -44, y: top, scaleX: 88 / 140 });

  const healthBar = addActorGraphics(annotationRoot, 'HealthBar');
  healthBar.fillColor = team === BattleTeamId.Player ? OWN_HEALTH : FOE_HEALTH;
  healthBar.rect(0, 0, 136, 8).fill();
  healthBar.node.set({ x: -42, y: top + 2, scaleX: BAR_SCALE });

  const healthLabel = addActorLabel(annotationRoot, 'HealthText', '', 12, '#ffffff');
  // So thin that the bar shows around the digits.
  healthLabel.assign({ outlineColor: HEALTH_OUTLINE, outlineWidth: 1 });
  healthLabel.node.set({ width: 210, height: 22, y: top + 6 });
  return { annotationRoot, annotationY: top, nameLabel, healthBar, healthLabel };
}

/** Throws for data that lacks what an actor needs to be drawn. */
export function createActorView(
  id: number,
  data: ActorData,
  layers: BattleDisplayLayers,
  assets: SpineBattleAssetPort,
  playback: BattlePlayback,
): BattleActorView {
  const { prefabKey, team, targetRank = BattleRank.Normal, position, groundY = position.y } = data;
  if (!prefabKey || !team) throw new Error(`Entity ${id} is missing presentation data`);
  const own = team === BattleTeamId.Player;
  const root = (own ? layers.characters : layers.monsters).addChild(
    new Node(`BattleActor-${id}`, { x: viewX(position.x), y: viewY(position.y) }),
  );
  const skeleton = root.addChild(new Node('Spine')).addComponent(Skeleton, {
    timeScale: playback.rate,
    paused: playback.paused,
    blendSeconds: BLEND_SECONDS,
  });
  const skeletonData = own ? assets.getPlayerSkeletonData(prefabKey) : assets.getSkeletonData(prefabKey);
  skeleton.skeletonData = skeletonData;
  if (own) skeleton.setAttachment('maozi', 'head');

  const size = (data.modelSize ?? 10000) / 10000;
  const baseScale = size * MODEL_SCALE * (own ? 1 : (RANK_MODEL_SCALE[targetRank] ?? (() => 1))());
  const { bounds } = skeletonData;
  const modelTop = positive(bounds.y + bounds.height, USUAL_TOP);

  const shadowWidth = footShadowWidth(bounds.width, baseScale);
  const shadow = createFootShadow(layers.shadows, `ActorShadow-${id}`, shadowWidth).node;
  shadow.set({ x: root.x, y: viewY(groundY), opacity: 0 });

  const annotation = createAnnotation(layers.text, id, data, team, modelTop * baseScale + ANNOTATION_GAP);
  annotation.annotationRoot.setPosition(root.x, root.y);

  return {
    root,
    shadow,
    ...annotation,
    skeleton,
    healthRatio: -1,
    healthText: '',
    healthValue: -1,
    maxHealthValue: -1,
    shieldValue: -1,
    summonColor: undefined,
    blastTick: -1,
    baseScale,
    modelTop,
    modelWidth: positive(bounds.width, modelTop),
    team,
    targetRank,
    hitPulse: new BattleModelHitPulse(),
    recoil: new BattleHitRecoil(own ? HERO_FLUSH_PAUSE : 0),
    facing: 1,
    moving: false,
    currentAnimation: '',
    animationSerial: 0,
    attackPlaying: false,
    currentAttackKind: undefined,
    currentAttackId: undefined,
    currentEntry: null,
    currentAttackSegment: 0,
    currentAttackPhase: 0,
    actionLockSeconds: 0,
    teleportRemaining: 0,
    teleportHeight: 0,
    dying: false,
    deathRemainingSeconds: 0,
  };
}

export function applyModelScale(view: BattleActorView): void {
  const scale = view.baseScale * view.hitPulse.factor;
  view.skeleton.node.setScale(scale * view.facing, scale);
}

const FLUSH = '#ff8f7d';
/** Degrees. The strong hardly give way. */
const LEAN = { most: 9, strong: 3 } as const;

export function applyRecoil(view: BattleActorView): void {
  const { skeleton, recoil } = view;
  skeleton.color = recoil.flushed ? FLUSH : '#ffffff';
  skeleton.node.angle = -recoil.lean * (isStrong(view.targetRank) ? LEAN.strong : LEAN.most);
}

export function renderHealth(view: BattleActorView, entity: BattleEntitySnapshot): void {
  const { hp, maxHp, shield = 0 } = entity;
  if (hp === view.healthValue && maxHp === view.maxHealthValue && shield === view.shieldValue) return;
  view.healthValue = hp;
  view.maxHealthValue = maxHp;
  view.shieldValue = shield;
  const ratio = maxHp > 0 ? clamp(hp / maxHp, 0, 1) : 0;
  if (ratio !== view.healthRatio) {
    view.healthRatio = ratio;
    // Stretched, not drawn anew: the renderer would list all that stands over the actors again at each hit.
    view.healthBar.node.scaleX = BAR_SCALE * ratio;
  }
  const text = projectBattleActorHealth(entity);
  if (text === view.healthText) return;
  view.healthText = text;
  view.healthLabel.text = text;
}

/** Seconds that a figure takes to sink to the ground after a teleport. */
export const TELEPORT_DROP_SECONDS = 0.2;

/** From this height on a shadow is as small and faint as it gets. */
const FULL_LIFT = 420;

export function renderShadow(view: BattleActorView, entity: BattleEntitySnapshot): void {
  const { shadow } = view;
  if (!shadow.isValid) return;
  const { position, groundY = position.y, ownerId, summon } = entity;
  shadow.setPosition(viewX(position.x), viewY(groundY));
  const dropped = (view.teleportHeight * view.teleportRemaining) / TELEPORT_DROP_SECONDS;
  const lift = Math.max(0, position.y - groundY) + Math.max(0, dropped);
  const share = Math.min(1, lift / FULL_LIFT);
  shadow.setScale(1 - 0.3 * share);
  let strength = 1 - 0.55 * share;
  if (ownerId !== undefined) {
    strength *= summon?.formationProgress ?? 1;
    strength *= (view.summonColor ?? channels(CLONE_COLOR)).a / 255;
  }
  shadow.opacity = Math.round(255 * strength);
}

/** Seconds at the end of its clip in which a corpse fades, rather than be gone all at once. */
const CORPSE_FADE = 0.3;

export function fadeCorpse({ root, shadow, currentAnimation, currentEntry }: BattleActorView): void {
  if (currentAnimation !== 'died' || !currentEntry) return;
  const left = currentEntry.animation.duration - currentEntry.trackTime;
  if (left >= CORPSE_FADE) return;
  const opacity = Math.round((255 * Math.max(0, left)) / CORPSE_FADE);
  root.opacity = opacity;
  if (shadow.isValid) shadow.opacity = Math.min(shadow.opacity, opacity);
}

/** Takes the view's nodes away. A second call does no harm. */
export function destroyActorView(view: BattleActorView): void {
  view.animationSerial++;
  discard(view.shadow);
  if (view.annotationRoot.isValid) view.annotationRoot.destroy();
  if (view.skeleton.isValid) view.skeleton.skeletonData = null;
  if (!view.root.isValid) return;
  stopTweensOf(view.root);
  view.root.destroy();
}
