/*
 * Holds the shapes that pass between the equipment data source, the model and the screens, with
 * the few constants that belong to them. `EquipmentSnapshot` carries all state one way, while an
 * `EquipmentCommand` goes the other way and is answered by an `EquipmentResult`. The fields are
 * read-only because records are shared between snapshots and compared by identity. Ids, balances
 * and other large amounts are decimal texts, so that 64-bit values keep all their digits.
 */
import { DEFAULT_CHARACTER_APPEARANCE } from '../../battle/sim/heroAppearance';
import type { CharacterAppearance, RewardItem } from '../../battle/sim/ports';

/** In the order of the slot grids. */
export const EQUIPMENT_SLOTS = [
  'weapon',
  'shield',
  'helmet',
  'necklace',
  'ring',
  'clothes',
  'shoes',
] as const;
/**
 * Derived from the list above, so a new slot is added there and the type follows.
 */
export type EquipmentSlot = (typeof EQUIPMENT_SLOTS)[number];

export const EQUIPMENT_TABS = ['Equipment', 'Forge', 'Gems'] as const;
export type EquipmentTab = (typeof EQUIPMENT_TABS)[number];

/** Each kind of equipment has a table of its own. */
export const EQUIPMENT_TABLES = {
  base_equip_1: 'clothes',
  base_equip_2: 'weapon',
  base_equip_3: 'shield',
  base_equip_4: 'helmet',
  base_equip_5: 'shoes',
  base_equip_6: 'ring',
  base_equip_7: 'necklace',
} as const satisfies Record<string, EquipmentSlot>;

export interface AttributeEntry {
  readonly id: number;
  /** Decimal text, maybe negative. */
  readonly value: string;
  readonly name: string;
  /**
   * Whether the value is a share rather than a plain amount.
   */
  readonly percent: boolean;
  /**
   * Position among the attributes, lowest first; the attribute's id when the tables give none.
   */
  readonly sort: number;
}

export interface ResourceView {
  readonly id: number;
  readonly name: string;
  readonly icon?: string;
  /** Decimal text; null while the player's resources are unknown. */
  readonly balance: string | null;
}

export interface ResourceCost extends ResourceView {
  /**
   * Decimal text like `balance`. Compare the two as numbers: as texts, "9" comes after "10".
   */
  readonly amount: string;
}

/** Probabilities and rates are in ten-thousandths. */
export interface EquipmentStrengthInfo {
  readonly level: number;
  readonly maxLevel: number;
  readonly rate: number;
  /**
   * Null when the tables have no next level.
   */
  readonly nextRate: number | null;
  /**
   * For example, 2500 is 25%.
   */
  readonly probability: number;
  readonly failLevel: number;
  readonly adIncrease: number;
  readonly diamondIncrease: number;
  readonly costs: readonly ResourceCost[];
  /**
   * The price of the boost paid with diamonds, apart from `costs`, which the strengthening itself
   * takes.
   */
  readonly diamond: ResourceCost;
}

export type AffixParameterType =
  | 'attribute'
  | 'skill'
  | 'buff'
  | 'percent'
  | 'number'
  | 'seconds'
  | 'attribute_value'
  | 'enum'
  | 'enum_list';

export interface AffixParameter {
  /**
   * Also the key under which `references` of a displayed affix holds its names.
   */
  readonly name: string;
  /** Position of its first argument. */
  readonly index: number;
  readonly type: AffixParameterType;
  /** The parameter whose unit an "attribute_value" takes. */
  readonly attribute?: string;
  readonly signed: boolean;
  /** It takes all arguments from its index on. */
  readonly rest: boolean;
  readonly separator: string;
  readonly identityMode?: 'set';
  /**
   * Texts by code for the two enum types; a code that is missing here is shown as an empty name.
   */
  readonly values?: Readonly<Record<string, string>>;
}

/** How an affix with its numbers reads, and by what two of a kind are compared and graded. */
export interface EquipmentAffixSchema {
  readonly template: string;
  readonly parameters: readonly AffixParameter[];
  readonly compareKeys: readonly string[];
  readonly compareValues: readonly string[];
  readonly gradeParam: string;
  readonly gradeMaxPath: readonly number[];
}

export interface EquipmentAffixDisplay {
  readonly baseId: number;
  readonly effectId: number;
  /**
   * With neither an override nor a schema this is "".
   */
  readonly template: string;
  readonly args: readonly string[];
  readonly isSet: boolean;
  readonly schema?: EquipmentAffixSchema;
  /** What the arguments stand for, by the name of their parameter. */
  readonly references: Readonly<
    Record<string, { readonly names: readonly string[]; readonly percent?: boolean }>
  >;
  readonly gradeMaximum?: string;
}

/** One piece as it is shown. */
export interface EquipmentDisplayItem {
  readonly id: string;
  readonly baseId: number;
  /**
   * Text as for other items, though for a piece of equipment it is "1".
   */
  readonly count: string;
  readonly name: string;
  readonly quality: number;
  readonly qualityName: string;
  readonly level: number;
  readonly icon?: string;
  /**
   * Missing when the piece's row is not in the tables; such a piece does not appear in `equipped`
   * even while worn.
   */
  readonly slot?: EquipmentSlot;
  readonly fight: string;
  readonly locked: boolean;
  readonly worn: boolean;
  readonly enhancement: number;
  readonly extraStrengthProbability: number;
  readonly strength?: EquipmentStrengthInfo;
  readonly attributes: readonly AttributeEntry[];
  readonly fixedAttributes: readonly AttributeEntry[];
  readonly affixes: readonly EquipmentAffixDisplay[];
  readonly isNew?: boolean;
}

export interface EquipmentSnapshot {
  readonly epoch: number;
  /**
   * Whether the player's data is there and the connection stands. It says nothing about the
   * tables, which `configured` covers.
   */
  readonly ready: boolean;
  readonly configured: boolean;
  readonly qualities?: readonly { readonly id: number; readonly name: string }[];
  readonly items: readonly EquipmentDisplayItem[];
  /**
   * An empty slot has no key, so every lookup can give undefined.
   */
  readonly equipped: Readonly<Partial<Record<EquipmentSlot, EquipmentDisplayItem>>>;
  readonly appearance: CharacterAppearance;
  /**
   * Null while the player's equipment is unknown, so that it is not taken for a bag without room.
   */
  readonly capacity: number | null;
  readonly size: number;
  readonly expansionTimes: number;
  readonly strengthDiamondTimes?: number;
  readonly strengthMaterial?: ResourceView;
  readonly strength?: {
    readonly lockedReason: string;
    /**
     * Null when there is no such advertisement, 0 when none are left.
     */
    readonly adRemaining: number | null;
    readonly diamondRemaining: number;
    /**
     * While this is true the model refuses new commands.
     */
    readonly pending: boolean;
    /**
     * The last strengthening failed without it being known whether the server carried it out.
     */
    readonly uncertain: boolean;
    readonly syncing: boolean;
  };
  /**
   * Null when there is no further expansion to offer.
   */
  readonly expansion: {
    readonly times: number;
    readonly slots: number;
    readonly costs: readonly ResourceCost[];
  } | null;
  readonly attributes: readonly AttributeEntry[];
}

/** Five of the highest quality make nothing better. */
export function canComposeEquipmentQuality({ qualities }: EquipmentSnapshot, quality: number): boolean {
  // Looks for any higher id, so gaps do no harm: with qualities 1 to 5, 4 gives true and 5 gives
  // false. A missing list lets everything pass, while an empty one, as before the tables are
  // loaded, lets nothing pass.
  return !qualities || qualities.some(({ id }) => id > quality);
}

/**
 * The condition splits a union into one member for each kind. Without it `Extract` by a single
 * kind, which the senders rely on, would find nothing.
 */
type PieceCommand<K> = K extends unknown ? { readonly kind: K; readonly id: string } : never;

/** Ids are decimal texts. */
export type EquipmentCommand =
  | PieceCommand<'wear' | 'take-off' | 'decompose' | 'strengthen' | 'strength-ad'>
  | { readonly kind: 'set-lock'; readonly id: string; readonly locked: boolean }
  | { readonly kind: 'compose'; readonly ids: readonly string[] }
  | { readonly kind: 'quick-compose' }
  | { readonly kind: 'expand'; readonly times: number }
  | {
      readonly kind: 'strength-diamond';
      readonly id: string;
      /**
       * This and the two fields below are not sent with the request, which carries only the id.
       */
      readonly level: number;
      readonly probability: number;
      readonly amount: string;
    };

export interface EquipmentResult {
  readonly kind: EquipmentCommand['kind'];
  /** New pieces. */
  readonly items: readonly EquipmentDisplayItem[];
  readonly rewards: readonly RewardItem[];
  /**
   * Set for the strengthening commands only. "boost" follows a diamond payment or a watched
   * advertisement, "cancelled" an advertisement that was not watched to its end.
   */
  readonly strengthOutcome?: 'success' | 'failure' | 'boost' | 'cancelled';
}

/**
 * The model's state before a source is connected. The optional parts are missing, so nothing
 * counts as pending.
 */
export const EMPTY_EQUIPMENT: EquipmentSnapshot = Object.freeze({
  epoch: 0,
  ready: false,
  configured: false,
  items: [],
  equipped: {},
  appearance: DEFAULT_CHARACTER_APPEARANCE,
  capacity: null,
  size: 0,
  expansionTimes: 0,
  expansion: null,
  attributes: [],
});
