/** The rooms of `src` in their order: each may lean on those before it, on none behind it. */
const ROOMS = [
  'base',
  'engine',
  'net/schema',
  'data',
  'core',
  'player',
  'platform',
  'net/(?!schema/)',
  'ui/widgets',
  'ui/kit',
  'ui/views',
  'ui/guide',
  'battle/(sim|rules)',
  'shell',
  'battle/view',
  'modes',
  'equipment',
  'growth',
  'features',
  'home',
  'startup',
];

/** Tests and what only they use may look anywhere. */
const TESTS = '\\.test\\.ts$|/testing/';

/** Folders of `src` that the order does not know, and whose imports nobody would check. */
const UNKNOWN = `^src/(?!battle/[^/]+$|${ROOMS.join('|')})[^/]+/`;

/**
 * The last room gets no rule: nothing stands behind it, and its empty group, ^src/(), would match
 * every file in src. For 'home' the slice leaves one target, ^src/(startup). The replace cuts a
 * lookahead out of the rule's name only, so 'net/(?!schema/)' is reported as
 * net-knows-no-room-behind-it while its path keeps the exception.
 */
const inOrder = ROOMS.slice(0, -1).map((room, index) => ({
  name: `${room.replace(/\/\(\?!.*/, '')}-knows-no-room-behind-it`,
  comment: 'The order stands in .dependency-cruiser.mjs; ARCHITECTURE.md says what happens in each room.',
  severity: 'error',
  from: { path: `^src/${room}`, pathNot: TESTS },
  to: { path: `^src/(${ROOMS.slice(index + 1).join('|')})` },
}));

/**
 * An import is an error as soon as one rule matches both its ends, so the later rules narrow what
 * the order allows. battle/sim may not import net/schema, for example, although that room comes
 * before it. UNKNOWN is left out of `from` on purpose: files inside a new folder may import each
 * other, and the first import from a known place into it raises the error. Imports starting with
 * virtual: have no file to be found, hence their exception. With tsPreCompilationDeps, imports of
 * types alone count too.
 */
export default {
  forbidden: [
    ...inOrder,
    {
      name: 'every-folder-has-its-place-in-the-order',
      comment: 'A new or renamed folder: name it in ROOMS of .dependency-cruiser.mjs and in ARCHITECTURE.md.',
      severity: 'error',
      from: { path: '^src/', pathNot: [UNKNOWN, TESTS] },
      to: { path: UNKNOWN },
    },
    {
      name: 'battle-stays-pure',
      comment: 'The simulation runs anywhere: it sees only itself, the entity store and small tools.',
      severity: 'error',
      from: { path: '^src/battle/(sim|rules)/', pathNot: TESTS },
      to: { path: '^src/(?!battle/(sim|rules)/|engine/entities/|base/|core/(observable|logger)|data/)' },
    },
    {
      name: 'state-before-screens',
      comment: 'State and rules of a feature never import a screen.',
      severity: 'error',
      from: {
        path: '^src/(modes/admission|equipment/state|(growth|features|modes)/[a-z]+/state)/',
        pathNot: TESTS,
      },
      to: { path: '^src/(ui/(kit|views|guide)|battle/view|equipment/screens)/' },
    },
    {
      name: 'state-before-its-own-screens',
      comment: 'The screens of a feature stand beside its folder of state.',
      severity: 'error',
      from: { path: '^src/(growth|features|modes)/[a-z]+/state/', pathNot: TESTS },
      to: {
        path: '^src/(growth|features|modes)/[a-z]+/[a-zA-Z]+\\.ts$',
        pathNot: '^src/modes/(admission|entry)/',
      },
    },
    {
      name: 'no-stand-ins-in-the-game',
      severity: 'error',
      from: { path: '^src/', pathNot: TESTS },
      to: { path: '^(devserver|gallery|tools)/' },
    },
    {
      name: 'no-dead-ends',
      comment: 'An import that leads nowhere.',
      severity: 'error',
      from: {},
      to: { couldNotResolve: true, pathNot: '^virtual:' },
    },
  ],
  options: {
    parser: 'swc',
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
    enhancedResolveOptions: {
      extensions: ['.ts', '.js', '.mjs', '.json'],
      exportsFields: ['exports'],
      conditionNames: ['import', 'module', 'default'],
    },
  },
};
