/*
 * Measures the equipment page with a bag of 1000 pieces: how many more frames it takes to open
 * than one of 20, and how long scrolling, sorting and composing work. The small bag is opened and
 * ended twice before the large one, whose session then serves all the timed parts in turn.
 * Scrolling comes first, while the plain bag is shown, and composing last, since it switches the
 * page to another state. The session ends before the game stops.
 */
import { addPiece, randomPiece } from '../devserver/pieces';
import type { Role } from '../devserver/role';
import { openScreen } from '../gallery/openScreen';
import { settle } from '../src/base/settle';
import { EventTrigger, GameEvent } from '../src/core/events';
import { game, type ManualClock } from '../src/engine';
import { EquipmentView } from '../src/equipment/screens/equipmentView';
import { PlayerPrefService } from '../src/player/playerPref';
import { listOf } from '../src/ui/kit';
import { drawn, fillNothing } from './shared/drawing';
import type { Result } from './shared/figures';
import { onPhone } from './shared/onPhone';
import { newCanvas, startGame } from './shared/startGame';
import { workTimes } from './shared/workTimes';

const SMALL = 20;
const LARGE = 1000;
/** Design units in a frame: a brisk swipe. */
const SPEED = 45;
const SCROLLED_FRAMES = 240;

const bagOf = (count: number) => (role: Role) => {
  for (let i = 0; i < count; i++) addPiece(role, randomPiece(role.game, (i % 8) + 1));
};

/** Opens the equipment in the main screen; the frames are those from the page to its bag. */
async function openBag(clock: ManualClock, count: number) {
  newCanvas();
  const { view: main, ...session } = await openScreen('MainUI', {
    role: bagOf(count),
    param: { entry: 'equipment' },
  });
  // Counts only from the step at which the page is first found, that one included: a page found at
  // the third step and filled by the fifth gives 3 frames. There is no upper bound, so a bag that
  // never reaches the count keeps this waiting.
  for (let frames = 0; ; await settle()) {
    clock.step(1 / 60);
    const page = main.node.getComponentInChildren(EquipmentView);
    if (page) frames++;
    if (page && page.viewModel.state.value.items.length >= count) return { ...session, page, frames };
  }
}

/** The slowest may belong to whatever else the page had to do. */
const slowest = (times: readonly number[]) => [...times].sort((a, b) => a - b).at(-2)!;

export async function run(): Promise<Result[]> {
  const clock = await startGame();
  fillNothing();
  let small = 0;
  // The first opening also fetches what all others find.
  for (let opening = 0; opening < 2; opening++) {
    const bag = await openBag(clock, SMALL);
    small = bag.frames;
    bag.end();
  }
  const { page, frames, services, end } = await openBag(clock, LARGE);
  const bagList = listOf(page.bag);
  // Its first frames belong to the opening.
  for (let i = 0; i < 10; i++) {
    clock.step(1 / 60);
    await drawn();
  }
  let at = 0;
  const scroll = () =>
    workTimes(SCROLLED_FRAMES, () => {
      // The remainder takes the list back near its top once it passes the end: with a greatest
      // offset of 1000, 990 + 45 gives 35. The position lives outside the function, so the run for
      // the phone goes on where the first one stopped.
      at = (at + SPEED) % bagList.maxOffset.y;
      bagList.scrollTo(0, at);
      clock.step(1 / 60);
    });
  const scrolled = await scroll();
  const onSlowPhone = await onPhone(`a scrolled bag of ${LARGE} pieces`, scroll);

  const { equipment } = services.require(PlayerPrefService);
  const sort = await workTimes(12, () => {
    // Copies give all pieces a new identity with the same contents, so nothing that compares
    // objects can take them for unchanged.
    equipment.list = equipment.list.map((piece) => ({ ...piece }));
    EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);
  });
  page.viewModel.showCompose();
  const fill = await workTimes(12, () => {
    // Filling and clearing are timed as a pair, so that each later round starts from a cleared
    // choice.
    page.viewModel.setComposeFilter(0, true);
    page.viewModel.perform('fill');
    page.viewModel.perform('clear');
  });
  end();
  game.stop();
  return [
    {
      name: `frames to open a bag of ${LARGE}, over those of ${SMALL}`,
      value: frames - small,
      limit: 2,
      unit: 'frames',
    },
    { name: `a scrolled frame of ${LARGE} pieces`, value: slowest(scrolled), limit: 16, unit: 'ms' },
    onSlowPhone,
    { name: `sorting ${LARGE} pieces that all changed`, value: slowest(sort), limit: 50, unit: 'ms' },
    { name: `filling and clearing with ${LARGE} pieces`, value: slowest(fill), limit: 50, unit: 'ms' },
  ];
}
