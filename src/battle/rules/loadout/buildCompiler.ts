/*
 * Validates a list of build sources and feeds their contributions one by one into a BuildDraft,
 * whose finish step yields the build. Sources are sorted by their key before the first
 * contribution is added, because several results depend on the order of adding.
 */
import { isFilledText } from '../../../base/checks';
import type { CombatAttributeRecord } from '../../sim/attributes';
import { BATTLE_LIMITS, BattleOrigin, isWordOf } from '../../sim/vocabulary';
import type { CombatConfig } from '../config/combatConfig';
import { copyData } from '../config/configData';
import type { BattleBuild, BuildSource, BuildSourceIdentity } from './build';
import { buildError, requireRange } from './buildChecks';
import { BuildDraft } from './buildDraft';

/** Names a source within its build and gives the sources their order. */
export const battleSourceKey = ({ kind, instanceId }: Pick<BuildSourceIdentity, 'kind' | 'instanceId'>) =>
  JSON.stringify([kind, instanceId]);

/** Turns an actor's attributes and sources into its build. The same input gives the same build. */
export function compileBattleBuild(
  baseAttributes: CombatAttributeRecord,
  sources: readonly BuildSource[],
  config?: CombatConfig,
): BattleBuild {
  const sorted = readSources(sources);
  const draft = new BuildDraft(config);
  for (const { key, source } of sorted)
    for (const contribution of source.effects) draft.add(contribution, key, source.source);
  return draft.finish(
    baseAttributes,
    sorted.map(({ source }) => source),
  );
}

function readSources(sources: readonly BuildSource[]): { key: string; source: BuildSource }[] {
  // The length is tested before copyData runs, so an oversized list is refused without being
  // processed.
  if (!Array.isArray(sources) || sources.length > BATTLE_LIMITS.MaxSources) throw buildError('来源数量无效');
  const keys = new Set<string>();
  const read = copyData(sources).map((source: BuildSource) => {
    // A missing entry or identity becomes an empty object, so it reaches the checks below as
    // undefined fields.
    const identity: Partial<BuildSourceIdentity> = source?.source ?? {};
    if (!isWordOf(BattleOrigin, identity.kind) || !isFilledText(identity.instanceId))
      throw buildError('来源标识无效');
    requireRange(identity.definitionId, 1);
    requireRange(identity.level, 1);
    const key = battleSourceKey(source.source);
    if (keys.has(key)) throw buildError(`重复来源 ${key}`);
    keys.add(key);
    if (!Array.isArray(source.effects) || source.effects.length > BATTLE_LIMITS.MaxContributions)
      throw buildError('来源效果数量无效');
    return { key, source };
  });
  // The limit holds for each source and again for the sum: two sources that are both exactly at
  // MaxContributions pass above and fail here.
  if (read.reduce((count, { source }) => count + source.effects.length, 0) > BATTLE_LIMITS.MaxContributions)
    throw buildError('总贡献数量超过上限');
  // Order matters because multipliers round down one after another: 3 tripled then halved gives 4,
  // halved then tripled gives 3. Keys are unique here, so the comparison needs no case for
  // equality.
  return read.sort((a, b) => (a.key < b.key ? -1 : 1));
}
