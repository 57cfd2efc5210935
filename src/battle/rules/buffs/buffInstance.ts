/*
 * Checks the data of one buff application before it is relied on. It first makes sure that the
 * instance and its parameters are objects, then compares the parameters with the row's contract in
 * both directions, and last applies rules that span several fields or depend on the behaviour.
 * Problems are reported and checking goes on, so one call can yield several; it stops early only
 * where later steps would have nothing to read.
 */
import { isFilledText, isNonNegativeInteger, isPositiveInteger, isRecord } from '../../../base/checks';
import { isCombatAttributeId } from '../../sim/attributes';
import { BattleAttributeMode, BattleBuffBehavior, BattleDamage, BattleWeapon } from '../../sim/vocabulary';
import { type BuffConfigValidation, sameModifiers } from '../config/buffTable';
import type { CombatBuffConfig } from '../config/combatConfig';
import { isDeterministicValue } from '../config/configData';
import { collectIssues } from '../config/configIssues';

/** One application of a buff, with what its parameter contract asks for. */
export interface BuffInstance {
  /**
   * Has to equal the id of the row it is checked against.
   */
  readonly configId: number;
  /**
   * Stands here and, where the contract asks for it, among the parameters too; both must be the
   * same text.
   */
  readonly runtimeName: string;
  readonly appliedTick: number;
  /**
   * Keyed by the contract's parameter keys. A key that the contract does not declare is an error,
   * not ignored.
   */
  readonly parameters: Readonly<Record<string, unknown>>;
}

const oneOf =
  (values: readonly unknown[]) =>
  (value: unknown): boolean =>
    values.includes(value);

/** What each parameter type admits; types that are not listed admit every value. */
const ADMITS: Readonly<Record<string, (value: unknown) => boolean>> = {
  'positive-safe-integer': isPositiveInteger,
  'non-negative-safe-integer': isNonNegativeInteger,
  'entity-id': isNonNegativeInteger,
  'skill-id': isNonNegativeInteger,
  'basis-points': isNonNegativeInteger,
  string: isFilledText,
  'damage-type': oneOf(Object.values(BattleDamage)),
  'combat-attribute-id': isCombatAttributeId,
  'attribute-modifier-mode': oneOf(Object.values(BattleAttributeMode)),
  'magic-attribute-modifiers': (value) =>
    Array.isArray(value) &&
    value.length > 0 &&
    value.every(
      (entry) =>
        isRecord(entry) &&
        isPositiveInteger(entry.magicAttributeId) &&
        isCombatAttributeId(entry.attributeId) &&
        oneOf(Object.values(BattleAttributeMode))(entry.modifierMode),
    ),
  'reduction-basis-points': (value) => isNonNegativeInteger(value) && value <= 10000,
  'weapon-type': oneOf([BattleWeapon.Sword, BattleWeapon.Axe, BattleWeapon.Hammer]),
  'source-skill-active-lifetime': oneOf(['source-skill-active']),
  'summon-lifetime': oneOf(['summon-lifetime']),
  'damage-source-snapshot': isRecord,
};

/** Checks one application of a buff against the contract of the buff's row. */
export function validateBuffInstance(row: CombatBuffConfig, instance: BuffInstance): BuffConfigValidation {
  return collectIssues((report) => {
    const path = `buff_instance.${row.id}`;
    // The type already promises an object, but configuration and callers are checked at run time;
    // destructuring null below would throw instead of reporting.
    if (!isRecord(instance)) {
      report('invalid-row', path, '必须是 Buff 实例对象');
      return;
    }
    const { configId, runtimeName, appliedTick, parameters } = instance;
    if (configId !== row.id) report('invalid-field', `${path}.configId`, `必须为 ${row.id}`);
    if (!isFilledText(runtimeName)) report('invalid-field', `${path}.runtimeName`, '必须是非空运行时名称');
    if (!isNonNegativeInteger(appliedTick))
      report('invalid-field', `${path}.appliedTick`, '必须是非负安全整数');
    if (!isRecord(parameters)) {
      report('invalid-field', `${path}.parameters`, '必须是参数对象');
      return;
    }
    const invalid = (key: string, message: string) =>
      report('invalid-runtime-parameter', `${path}.parameters.${key}`, message);

    // A Map finds declared keys only, whereas a plain object would also answer to inherited names
    // such as "constructor".
    const contract = new Map(row.parameterContract.map((spec) => [spec.key, spec]));
    // From what was given to the contract: finds undeclared keys and bad values. Types without an
    // entry in ADMITS fall to "?? true" and need only be deterministic. A durationTicks of 0 fails
    // isPositiveInteger and is reported.
    for (const [key, value] of Object.entries(parameters)) {
      const spec = contract.get(key);
      if (!spec)
        report('unexpected-runtime-parameter', `${path}.parameters.${key}`, '参数契约没有声明此参数');
      else if (!isDeterministicValue(value) || !(ADMITS[spec.type]?.(value) ?? true))
        invalid(key, `不是有效的 ${spec.type}`);
    }
    // From the contract to what was given. Presence alone counts here; the value was judged in the
    // loop above.
    for (const { key, required } of row.parameterContract)
      if (required && !Object.hasOwn(parameters, key))
        report('missing-runtime-parameter', `${path}.parameters.${key}`, '缺少必需参数');
    if (Object.hasOwn(parameters, 'runtimeName') && parameters.runtimeName !== runtimeName)
      invalid('runtimeName', '必须与实例的 runtimeName 一致');

    const isBonus =
      row.behavior === BattleBuffBehavior.Attribute || row.behavior === BattleBuffBehavior.Weapon;
    const hasLifetime = Object.hasOwn(parameters, 'lifetime');
    // The two flags are equal when both parameters are present or both are missing, and either
    // case is wrong. Lifetime without durationTicks gives true and false, which passes.
    if (isBonus && hasLifetime === Object.hasOwn(parameters, 'durationTicks'))
      invalid('lifetime', 'durationTicks 与 lifetime 必须且只能提供一个');
    // A bonus with a duration may choose its runtime name; one bound to a lifetime, like the
    // immunity, must carry the name derived from buff, source and node.
    if (row.behavior === BattleBuffBehavior.NegativeImmunity || (isBonus && hasLifetime)) {
      const ownedName = `buff:${row.id}:${parameters.sourceEntityId}:${parameters.sourceNodeId}`;
      if (runtimeName !== ownedName) report('invalid-field', `${path}.runtimeName`, `必须为 ${ownedName}`);
    }
    const namesAttributes =
      row.behavior === BattleBuffBehavior.Attribute || row.behavior === BattleBuffBehavior.Slow;
    // The application repeats the row's modifiers and may not change them, because collectChanges
    // takes the attributes from the row and only the strength from the instance.
    if (namesAttributes && !sameModifiers(parameters.attributeModifiers, row.attributeModifiers))
      invalid('attributeModifiers', '必须与 Buff 配置的 attributeModifiers 一致');
  });
}
