/*
 * Stages one long battle with a fixed seed and fixed player commands, and boils each rendered
 * snapshot down to a number. The constants describe the hero, three waves of enemies and the
 * combat config they need. RecordedBattle plays them through a real session whose presentation
 * merely records, and counts chosen events along the way. Since each number is computed from the
 * one before, two runs that part at some tick show different numbers from there on. TEST_BATTLE
 * holds the seed and the sampled numbers that a run is expected to give.
 */
import buffRows from '../data/base_buff.json';
import skillRows from '../data/base_skill.json';
import {
  BattleCombatConfigSelection,
  battleBuildConfigSelection,
} from './rules/config/combatConfigSelection';
import type { BuildContribution, BuildSource } from './rules/loadout/build';
import type { SkillLoadoutEntry } from './rules/skills/skillPlans';
import type { BattleDefinition, StageActorConfig } from './sim/definition';
import type { BattleCommand } from './sim/ports';
import { BattleCompositionRoot, type BattleSession } from './sim/session';
import type { BattleSnapshot } from './sim/snapshot';
import { SideScrollBattleWorld } from './sim/world';
import { testActor, testAttributes, testDefinition } from './testStage';

// One battle in which everything that a battle can do happens, and the means to run it tick by tick.

const STEP_SECONDS = 1 / 30;
/**
 * Ties the summon in NEST_SOURCES to the template in the stage's monsters; both must use the same
 * id.
 */
const BAT = 3;

/** All eight active roots with a branch of each, and two passives. */
const SKILLS: readonly SkillLoadoutEntry[] = [
  [10100, 5],
  [10110, 3],
  [10111, 2],
  [10200, 5],
  [10210, 3],
  [10211, 1],
  [10300, 5],
  [10320, 2],
  [10321, 2],
  [10400, 5],
  [10410, 2],
  [10411, 1],
  [10500, 5],
  [10510, 2],
  [10511, 2],
  [10600, 5],
  [10610, 1],
  [10611, 2],
  [10700, 5],
  [10720, 2],
  [10721, 1],
  [10800, 5],
  [10830, 1],
  [10831, 1],
  [20100, 2],
  [21000, 1],
].map(([id, level]) => ({ id: id!, level: level! }));

/**
 * These ids go both into the hero's loadout and into the request for the combat config.
 */
const ARCANES = [101, 102, 103, 104, 105, 106, 107, 108];

/**
 * The definition id also serves as the instance id, so sources with different numbers differ in
 * both.
 */
const source = (definitionId: number, effects: BuildContribution[]): BuildSource => ({
  source: { kind: 'equipment', instanceId: String(definitionId), definitionId, level: 1 },
  effects,
});

/**
 * Used twice: the hero carries these effects, and combatConfigFor picks the config rows for them.
 * Both uses must get the same list, or an effect could ask for a row that was not selected.
 * Chances in basis points read as 3000 for 30 percent, and the victory healing of 1000 gives back
 * a tenth of the hero's 20000 health, so 2000.
 */
const HERO_SOURCES = [
  source(1, [
    { kind: 'conditional', rule: { kind: 'sword-combo', chance: 3000 } },
    { kind: 'conditional', rule: { kind: 'conditional-damage', basisPoints: 1500, below: 5000 } },
    { kind: 'conditional', rule: { kind: 'hit-buff', chance: 2500, durationMs: 1500, buffId: 1301 } },
    { kind: 'conditional', rule: { kind: 'kill-healing', basisPoints: 300 } },
    { kind: 'conditional', rule: { kind: 'execute', chance: 200 } },
  ]),
  source(2, [
    {
      kind: 'trigger',
      rule: {
        id: 'spark',
        event: 'hit',
        chanceBasisPoints: 3000,
        cooldownMs: 500,
        effects: [{ kind: 'damage', damageType: 'lightning', multiplierBasisPoints: 6000 }],
      },
    },
    {
      kind: 'trigger',
      rule: {
        id: 'ward',
        event: 'hurt',
        chanceBasisPoints: 2000,
        cooldownMs: 3000,
        effects: [
          { kind: 'shield', target: 'self', amount: 150, durationMs: 4000 },
          { kind: 'heal', target: 'self', maxHealthBasisPoints: 100 },
        ],
      },
    },
    { kind: 'arcane-starting-drop', skillId: 101, weakening: { kind: 'damage', basisPoints: 2000 } },
    { kind: 'arcane-start', skillId: 105, level: 1 },
    { kind: 'victory-healing', basisPoints: 1000 },
  ]),
];

/** Its death lets bats loose. */
const NEST_SOURCES = [
  source(3, [
    {
      kind: 'trigger',
      rule: {
        id: 'brood',
        event: 'death',
        chanceBasisPoints: 10000,
        cooldownMs: 0,
        effects: [{ kind: 'summon', monsterId: BAT, count: 2 }],
      },
    },
  ]),
];

/**
 * Selects the config for the given skills and for whatever the effects of the sources call for.
 * Without sources the skills alone decide.
 */
export const combatConfigFor = (skillIds: readonly number[], sources: readonly BuildSource[] = []) => {
  const selection = new BattleCombatConfigSelection({
    skillRows: Object.values(skillRows),
    buffRows: Object.values(buffRows),
  });
  // The result is ignored here. The selection remembers what was required, and the call below
  // returns the config for both requests together.
  selection.require({ skillIds });
  return selection.require(battleBuildConfigSelection(sources.flatMap(({ effects }) => effects)));
};

/**
 * Attributes passed in replace the whole set and are not merged with this one. The Bat, which
 * names only its health, therefore has none of the attack values given here but those of
 * testAttributes.
 */
const enemy = (more: Partial<StageActorConfig>) =>
  testActor({
    attributes: testAttributes({ Health: 2500, MinimumAttack: 30, MaximumAttack: 60, AttackSpeed: 8000 }),
    ...more,
  });

/**
 * Between them the waves use the four kinds of entry, walking and flying, melee and projectile
 * attacks, and the elite and boss ranks. The last enemy of the first wave comes after 9000 ms,
 * which is 270 ticks at 30 a second, so that wave cannot be cleared earlier. Changing any value
 * here changes the expected digests.
 */
const WAVES: readonly (readonly StageActorConfig[])[] = [
  [
    enemy({ entry: { kind: 'ground', side: 1, ranged: false } }),
    enemy({ entry: { kind: 'descend', side: -1, ranged: false } }),
    enemy({ entry: { kind: 'descend', side: 1, ranged: false }, buildSources: NEST_SOURCES }),
    enemy({ entry: { kind: 'burrow', side: -1, ranged: false }, immuneKnockback: true }),
    enemy({ entry: { kind: 'fly', side: 1, ranged: false }, moveKind: 'flying' }),
    enemy({ entry: { kind: 'ground', side: -1, ranged: false }, spawnBatchIndex: 2, spawnOffsetMs: 9000 }),
  ],
  [
    enemy({
      displayName: 'Archer',
      entry: { kind: 'burrow', side: 1, ranged: true },
      attackStrategy: 'kite',
      attributes: testAttributes({ Health: 1800, MinimumAttack: 20, MaximumAttack: 40, AttackRange: 400 }),
      attackProfile: {
        delivery: 'projectile',
        damageType: 'poison',
        multiplierBasisPoints: 10000,
        width: 30,
        height: 160,
        projectileSpeed: 700,
        groundOnly: true,
      },
    }),
    enemy({ entry: { kind: 'fly', side: -1, ranged: false }, targetRank: 'elite' }),
    enemy({ entry: { kind: 'descend', side: 1, ranged: false }, weaponType: 'hammer' }),
  ],
  [
    enemy({
      displayName: 'Warden',
      targetRank: 'boss',
      externalId: '9001',
      entry: { kind: 'ground', side: 1, ranged: false },
      modelSize: 14000,
      bodyWidth: 90,
      bodyHeight: 160,
      initialShield: 1000,
      attributes: testAttributes({
        Health: 15000,
        MinimumAttack: 80,
        MaximumAttack: 120,
        BlockChance: 1500,
        ReflectRatio: 200,
      }),
    }),
  ],
];

/**
 * The first argument describes the stage, the second the definition around it. The config has to
 * cover the arcanes as well as the skills, which is why both lists of ids are joined.
 */
const testBattleDefinition = (): BattleDefinition =>
  testDefinition(
    {
      player: testActor({
        displayName: 'Hero',
        prefabKey: 'hero',
        spawnX: 2400,
        attributes: testAttributes({
          Health: 20000,
          MinimumAttack: 90,
          MaximumAttack: 140,
          FireAttack: 20,
          AttackSpeed: 15000,
          CriticalChance: 2000,
          CriticalDamage: 5000,
          LifeSteal: 300,
        }),
        weaponType: 'sword',
        skills: SKILLS,
        arcaneLoadout: ARCANES,
        buildSources: HERO_SOURCES,
      }),
      monsters: { [BAT]: enemy({ displayName: 'Bat', attributes: testAttributes({ Health: 300 }) }) },
      waves: WAVES.map((enemies) => ({ enemies })),
    },
    {
      infiniteHorizontal: true,
      combatConfig: combatConfigFor([...SKILLS.map(({ id }) => id), ...ARCANES], HERO_SOURCES),
    },
  );

/**
 * Just the payload, since the actor's id is not known until the battle has started; start adds the
 * rest.
 */
type Payload = BattleCommand['payload'];

/** What the player does, by tick. */
const COMMANDS: readonly (readonly [tick: number, payload: Payload])[] = [
  [30, { type: 'set-auto', enabled: false }],
  [40, { type: 'toggle-pending-skill', skillId: 10800 }],
  [60, { type: 'move', axis: -1 }],
  [75, { type: 'move', axis: 0 }],
  [90, { type: 'set-auto', enabled: true }],
  [200, { type: 'cast-skill', skillId: 10500 }],
];

/** FNV-1a over the text of a record. */
function digest(previous: number, record: unknown): number {
  // Goes on from the number before instead of starting afresh, so the result stands for the whole
  // history. Two runs that differed once stay apart even if their later snapshots are equal,
  // because each step of the hash can be reversed.
  let hash = previous;
  // The text depends on the order of the fields and leaves out those that are undefined.
  // Reordering or renaming a field of the snapshot therefore changes the digests although the
  // battle is the same.
  const text = JSON.stringify(record);
  // Takes UTF-16 code units and not bytes. Math.imul keeps the exact low 32 bits, where a plain
  // product could exceed what a double holds precisely, and the shift makes the number unsigned.
  for (let index = 0; index < text.length; index++)
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193) >>> 0;
  return hash;
}

/** The events that are counted, and the field of each that tells more. */
const COUNTED_EVENTS: Readonly<Record<string, string>> = {
  'arcane/acquired': 'skillId',
  'arcane/cast': 'skillId',
  'arcane/dropped': 'skillId',
  'buff/applied': 'buffId',
  'combat/avoided': 'outcome',
  'combat/damaged': 'sourceTag',
  'combat/healed': 'source',
  'entity/spawned': 'displayName',
  'skill/cast': 'skillId',
  'wave/started': 'wave',
};

/** A battle as the screen runs it, one tick a frame, with every snapshot remembered as a number. */
export class RecordedBattle {
  /** One number for all snapshots up to each tick. */
  digests: number[] = [];
  /**
   * The snapshot rendered most recently, undefined until the first one arrives.
   */
  last: BattleSnapshot | undefined;
  /** How often what happened, as in "skill/cast 10100". */
  readonly counts = new Map<string, number>();
  readonly session: BattleSession;

  /**
   * Built once for each recorder; the config port hands out this same object whenever the session
   * loads it.
   */
  private readonly definition = testBattleDefinition();

  constructor() {
    // Real session and real world, but ports that do nothing: the config is already in memory, and
    // there are no assets to load or release.
    this.session = new BattleCompositionRoot({
      config: { load: async () => this.definition },
      assets: { preload: async () => {}, release() {} },
      presentation: {
        attach() {},
        render: (snapshot) => {
          this.last = snapshot;
          // The first snapshot has no predecessor and starts from the FNV offset basis,
          // 0x811c9dc5.
          this.digests.push(digest(this.digests.at(-1) ?? 0x811c9dc5, snapshot));
        },
        detach() {},
      },
      createWorld: () => new SideScrollBattleWorld(),
      clock: { stepSeconds: STEP_SECONDS },
    }).createSession();
    // Subscribed before start, so that the spawns and the first wave at the beginning are counted
    // too.
    for (const [type, field] of Object.entries(COUNTED_EVENTS)) {
      this.session.events.subscribe<Record<string, unknown>>(type, ({ payload }) => {
        // The key joins the event type and one field of its payload, so casts of skill 10500 add
        // up under "skill/cast 10500".
        const name = `${type} ${payload[field]}`;
        this.counts.set(name, (this.counts.get(name) ?? 0) + 1);
      });
    }
  }

  async start(seed = TEST_BATTLE.seed): Promise<this> {
    const { session } = this;
    // Emptied before the session starts, so that the first snapshot begins a new chain and does
    // not continue an old one.
    this.digests = [];
    await session.start({ battleId: '77', stageId: this.definition.stageId, seed, localPlayerId: 1 });
    // Commands must name their actor, and the hero's id can only be read from a snapshot of the
    // started battle.
    const actorId = session.snapshot()!.entities.find(({ team }) => team === 'player')!.id;
    // All commands are handed over at once, each with the tick it is meant for and its index as
    // sequence. The first is due at tick 30, one second into the battle.
    COMMANDS.forEach(([tick, payload], sequence) => {
      session.enqueue({ sequence, tick, actorId, source: 'local', payload });
    });
    return this;
  }

  /** To the end, unless that takes longer. */
  run(maxTicks = 9000): this {
    // Passes exactly one step at a time, to get a snapshot for each tick and not one for several.
    // The limit of 9000 ticks is five minutes at 30 a second; a battle that reaches it just stops
    // here, still in the state running.
    while (this.session.state === 'running' && this.session.tick < maxTicks)
      this.session.update(STEP_SECONDS);
    return this;
  }
}

/**
 * Ten seconds at 30 ticks each. Because the digests are chained, the first sample that differs
 * tells where two runs parted: if the third is the first, it happened between digests 601 and 900.
 * The seven expected numbers are six samples and the last digest. Another interval would need new
 * numbers.
 */
const SAMPLE_TICKS = 300;

/** Every so many ticks a number, to show how far two battles go together; and the last one. */
export const sampleDigests = ({ digests }: RecordedBattle): number[] => [
  ...digests.filter((_, index) => (index + 1) % SAMPLE_TICKS === 0),
  digests.at(-1)!,
];

/**
 * How the test battle goes, on every machine. A deliberate change of a rule or of a skill's values changes
 * the numbers: take over those that the failing test names.
 */
export const TEST_BATTLE = {
  seed: 5,
  digests: [2841943166, 3962448038, 672117850, 2535637794, 4063529166, 1239005150, 1494465489],
};
