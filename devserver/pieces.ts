import { intToLong, numberToLong } from '../src/base/longValue';
import { EquipmentAffixEffect } from '../src/modes/admission/affixCatalogue';
import type { t_equip } from '../src/net/schema/common';
import { attributePower } from './power';
import { type Game, type Role, randomInteger, randomOf, randomShare } from './role';
import { type AffixRow, type Attribute, type QualityShare, TABLES } from './tables';
import { countTask, TaskKind } from './tasks';

/** One piece of equipment. */
export interface Piece {
  readonly id: number;
  readonly baseId: number;
  readonly quality: number;
  readonly attributes: readonly Attribute[];
  readonly affixes: readonly { readonly baseId: number; readonly args: readonly number[] }[];
  locked: boolean;
  strength: number;
  /** Added to the chance of the next strengthening, in basis points. */
  extraChance: number;
}

/** How many affixes a piece has, by quality. */
const AFFIX_COUNTS = [0, 0, 1, 2, 2, 3, 3, 4, 4];
/** From which quality on a piece can have affixes of a type: plain, fighting style, set. */
const AFFIX_QUALITY = [0, 1, 3, 5];
const Effect = EquipmentAffixEffect;
/** The conversions exclude each other, and arcanes come with weapons. */
const ROLLED_ELSEWHERE = [
  Effect.BasicConversion,
  Effect.LightningConversion,
  Effect.ArcanePool,
  Effect.ArcaneStartingDrop,
];
/** Against what no monster does: hold, weaken or push the hero, or call others as it dies. */
const WITHOUT_USE = [
  Effect.BuffReduction,
  Effect.BuffTypeReduction,
  Effect.BenefitReduction,
  Effect.SilenceReduction,
  Effect.KnockbackReduction,
  Effect.DeathSuppression,
  Effect.ArcaneHealDispel,
  Effect.ArcaneNegativeImmunity,
];
const NEVER_ROLLED = [...ROLLED_ELSEWHERE, ...WITHOUT_USE];
/** The type of weapon that an affix wants in the hero's hand: no other weapon has it. */
const WIELDED: Readonly<Record<number, number>> = {
  [Effect.SwordCombo]: 1,
  [Effect.HammerSplash]: 2,
  [Effect.AxeAttack]: 3,
};
const WEAPON = 2;
/** Main attributes vary by so many per cent. */
const SPREAD = 5;

export function pieceOf(game: Game, baseId: number): Piece {
  const { quality, main_attr, slot, type: weapon } = TABLES.equipment.get(baseId)!;
  return {
    id: game.newId(),
    baseId,
    quality,
    attributes: main_attr.map(({ id, val }) => ({
      id,
      val: Math.max(1, Math.round((val * randomInteger(game, 100 - SPREAD, 100 + SPREAD)) / 100)),
    })),
    affixes: [...(slot === WEAPON ? rollArcanes(game) : []), ...rollAffixes(game, quality, weapon)],
    locked: false,
    strength: 0,
    extraChance: 0,
  };
}

type Affix = Piece['affixes'][number];

const affixOf = (game: Game, { id, effect_id, args }: AffixRow): Affix => ({
  baseId: id,
  args: rollArguments(game, effect_id, args),
});

/** Every weapon wakes arcanes: a weakened one at the start of a battle, two more on its way. */
function rollArcanes(game: Game): Affix[] {
  const take = (effect: number, count: number) => {
    const rows = [...TABLES.affixes.values()].filter(({ effect_id }) => effect_id === effect);
    return Array.from({ length: count }, () =>
      affixOf(game, rows.splice(randomInteger(game, 0, rows.length - 1), 1)[0]!),
    );
  };
  return [...take(Effect.ArcaneStartingDrop, 1), ...take(Effect.ArcanePool, 2)];
}

function rollAffixes(game: Game, quality: number, weapon?: number): Affix[] {
  let candidates = [...TABLES.affixes.values()].filter(
    ({ type, effect_id }) =>
      AFFIX_QUALITY[type]! <= quality &&
      !NEVER_ROLLED.includes(effect_id) &&
      (!weapon || (WIELDED[effect_id] ?? weapon) === weapon),
  );
  return Array.from({ length: AFFIX_COUNTS[quality]! }, () => {
    const row = randomOf(game, candidates);
    candidates = candidates.filter(({ effect_id }) => effect_id !== row.effect_id);
    return affixOf(game, row);
  });
}

/** Where the table holds the least and the greatest value of the graded argument, the piece gets one between. */
function rollArguments(game: Game, effectId: number, args: readonly number[]): readonly number[] {
  const [greatest] = TABLES.affixEffects.get(effectId)!.grade_max_path;
  if (greatest === undefined) return args;
  const value = randomInteger(game, args[greatest - 1]!, args[greatest]!);
  return [...args.slice(0, greatest - 1), value, ...args.slice(greatest + 1)];
}

export const SLOTS: readonly number[] = [1, 2, 3, 4, 5, 6, 7];

/** Any piece of a quality, or one for a certain slot. */
export function randomPiece(game: Game, quality: number, slot = randomOf(game, SLOTS)): Piece {
  const rows = [...TABLES.equipment.values()].filter((row) => row.quality === quality && row.slot === slot);
  return pieceOf(game, randomOf(game, rows).id);
}

export function addPiece(role: Role, piece: Piece): Piece {
  role.equipment.pieces.set(piece.id, piece);
  return piece;
}

export function openChest(role: Role, shares: readonly QualityShare[], leastQuality = 1): Piece {
  countTask(role, TaskKind.OpenChest);
  const quality = Math.max(leastQuality, randomShare(role.game, shares));
  return addPiece(role, randomPiece(role.game, quality));
}

export const wornPieces = ({ equipment }: Role): Piece[] =>
  equipment.worn.map((id) => equipment.pieces.get(id)!);

export const strengthRow = ({ quality, strength }: Piece) => TABLES.strengths.get(100 * quality + strength)!;

/** Main attributes as strengthened: at least one more, unless they are percentages. */
export function strengthenedAttributes(piece: Piece): Attribute[] {
  const { rate } = strengthRow(piece);
  return piece.attributes.map(({ id, val }) => {
    const more = Math.floor((val * rate) / 10000);
    const least = rate > 0 && TABLES.attributes.get(id)!.type === 0 ? 1 : 0;
    return { id, val: val + Math.max(more, least) };
  });
}

export const attributeRecords = (attributes: readonly Attribute[]) =>
  attributes.map(({ id, val }) => ({ id, val: numberToLong(val) }));

const AFFIX_POWER = 60;

export const pieceRecord = (piece: Piece): t_equip => ({
  id: numberToLong(piece.id),
  base_id: piece.baseId,
  quality: piece.quality,
  is_locked: piece.locked,
  main_attr: attributeRecords(piece.attributes),
  fixed_attr: [],
  affix_list: piece.affixes.map(({ baseId, args }) => ({ base_id: baseId, args: args.map(numberToLong) })),
  strength_lv: piece.strength,
  extra_prob: piece.extraChance,
  fight: intToLong(
    attributePower(strengthenedAttributes(piece)) + AFFIX_POWER * piece.quality * piece.affixes.length,
  ),
});
