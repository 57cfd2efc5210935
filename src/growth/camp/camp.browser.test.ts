/*
 * Plays through the skill and talent panels of the camp screen by tapping named nodes, and checks
 * the state of the view models as well as the labels drawn. `beforeEach` starts the game and
 * collects toasts, and `open` then starts the session and waits for the wanted view. From there
 * `part` and `tap` find and press nodes, `test.until` waits for a condition, and `test.frame`
 * moves animations on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { states } from '../../../gallery/states/growth';
import { isValid, type Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { textOf } from '../../ui/kit';
import type { ViewBase } from '../../ui/views/viewBase';
import { ToastService } from '../../ui/widgets/toastService';
import { SkillView } from '../skills/skillView';
import { TalentDrawView } from '../talents/draw/talentDrawView';
import { TalentView } from '../talents/talentView';

let test: TestGame;
/**
 * Set only by `open`, yet ended after every test, so a new test has to call `open` as well.
 */
let session: Awaited<ReturnType<typeof openScreen>>;
let toasts: string[];

beforeEach(async () => {
  for (const level of ['debug', 'log', 'info'] as const) vi.spyOn(console, level).mockReturnValue();
  // A new list for each test, because the expectations compare the whole list.
  toasts = [];
  vi.spyOn(ToastService.prototype, 'showToast').mockImplementation(
    ({ message }) => void toasts.push(message),
  );
  // Small pictures: these tests look at nothing, and draw a lot.
  test = await TestGame.start(180, 400);
});
afterEach(() => {
  session.end();
  test.end();
  vi.restoreAllMocks();
});

/** The part of this name in any open screen, once it is there. */
async function part(name: string, within = test.canvas): Promise<Node> {
  // Searches depth first and takes the first match. An inactive node hides everything below it, so
  // a closed panel is not found. Names such as 'Points' can occur more than once, which is what
  // `within` is for.
  const look = (node: Node): Node | null => {
    if (!node.active) return null;
    return node.name === name
      ? node
      : node.children.reduce<Node | null>((found, child) => found ?? look(child), null);
  };
  await test.until(() => look(within) !== null);
  return look(within)!;
}
const tap = async (name: string, within?: Node) => test.tap(await part(name, within));

async function open<V extends ViewBase>(
  state: 'skills' | 'talents',
  type: new (node: Node) => V,
): Promise<V> {
  session = await openScreen('CampUI', states[state]);
  // Looked up anew at each check: while the component is missing, `find()?.` gives undefined,
  // which is not true, and the wait goes on.
  const find = () => session.view.node.getComponentInChildren<V>(type as never);
  await test.until(() => find()?.node.activeInHierarchy === true);
  return find()!;
}

it('learns, gives back and changes presets', async () => {
  const { viewModel } = await open('skills', SkillView);
  const state = () => viewModel.state.value;
  const idle = () => test.until(() => state().canSwitch);
  await idle();
  // Read only once the panel is idle, as the later sums are measured from it.
  const points = Number(state().points);

  await tap('Skill10200');
  const window = await part('SkillDetailUI');
  await tap('Upgrade', window);
  // Waits for `busy` to end too, so the points are compared after the upgrade is settled.
  await test.until(() => state().detail?.level === 5 && !state().busy);
  expect(Number(state().points)).toBe(points - 1);
  await tap('Upgrade', window);
  // Comparing the whole list also shows that the first upgrade raised no toast.
  expect(toasts).toEqual(['已满级']);
  await tap('Close', window);
  await test.until(() => !isValid(window));

  await tap('Reset', await part('Stage2'));
  const question = await part('CommonTip');
  await tap('Sure', question);
  // The points go from `points - 1` to `points + 4`: the reset gives back five, the one spent
  // above and four spent earlier.
  await test.until(() => Number(state().points) === points + 4 && !isValid(question));

  await idle();
  await tap('Page2');
  await test.until(() => state().activePage === 2 && state().canSwitch);
  expect(state().spent).toBe('已投入 1 / 46');
});

it('tells of a talent while the server takes its time', async () => {
  const { viewModel, notice } = await open('talents', TalentView);
  const isBusy = () => viewModel.state.value.busy;
  await test.until(() => !isBusy());
  // Set only after the first load has ended, so just the reload below stays without an answer.
  session.server.switches.misbehaviours.set('talent_info', { silent: true });
  viewModel.reload();
  test.frame(0.4);
  // A card lies where the notice is about to appear.
  test.tap(notice.node);
  await part('TalentDetailUI');
  // Still busy: the detail opened during the request and not after it.
  expect(isBusy()).toBe(true);
});

it('draws five talents, throws a die again, and loses nothing with the connection', async () => {
  const { viewModel } = await open('talents', TalentView);
  const state = () => viewModel.state.value;
  await test.until(() => state().fiveAvailable && !state().busy);
  // The last learned milestone is the first in sight.
  const learned = await part('Learned');
  await tap('Next');
  // Watches the node found earlier, since `part` finds active nodes only and could not tell that
  // this one has gone.
  await test.until(() => !learned.active);
  await tap('Five');
  const window = await part('TalentDrawUI');
  const draw = window.getComponent(TalentDrawView)!;
  expect(draw.motion.isPlaying).toBe(true);
  await tap('Confirm', window);
  // The refused tap leaves the window open, and the steps below go on in it.
  expect(toasts).toEqual(['动画播放中，请稍候']);

  const badge = await part('Level', window);
  const level = () => textOf(badge)!.text;
  // During the animation the badge still shows the level from before the draw; the preview level
  // is reached only when the motion ends.
  expect(level()).toBe('2978');
  test.frame(0.5, 14);
  expect(draw.motion.isPlaying).toBe(false);
  expect(level()).toBe(state().draw!.previewLevel);
  expect(textOf(await part('Points', await part('Die1', window)))!.text).toBe(`+${state().draw!.dice[0]}`);

  await tap('Die2', window);
  // Waits for the new animation as well as the count. Frames moved on before it starts would leave
  // the badge short of the new preview level.
  await test.until(() => state().draw!.remaining === '2/3' && draw.motion.isPlaying);
  test.frame(0.5, 12);
  expect(level()).toBe(state().draw!.previewLevel);
  // Read before the tap on Confirm, which destroys the window and the badge in it.
  const reached = level();
  await tap('Confirm', window);
  await test.until(() => !isValid(window) && state().fiveAvailable && !state().busy);
  expect(state().level).toBe(reached);

  await tap('Single');
  const lost = await part('TalentDrawUI');
  session.server.closeSockets();
  // The window closes without Confirm once the line is cut. The next wait lasts until another draw
  // is possible, so the level is compared after recovery.
  await test.until(() => !isValid(lost));
  await test.until(() => state().singleAvailable && !state().busy, 3000);
  // The server had counted the dice when the line broke.
  expect(Number(state().level)).toBeGreaterThan(Number(reached));
  // The test ends with this window open, so `afterEach` has to take the screen down during a draw.
  await tap('Single');
  // Left in the middle of the animation.
  await part('TalentDrawUI');
});
