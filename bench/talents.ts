/*
 * Measures how long the script of each frame works while a draw of five plays on the talent page,
 * and holds all but the slowest frames to 8 ms. The clock moves only when it is stepped, so
 * waiting for the page or the motion means stepping frames until it is there.
 */
import { openScreen } from '../gallery/openScreen';
import { states } from '../gallery/states/growth';
import { settle } from '../src/base/settle';
import { TalentDrawMotion } from '../src/growth/talents/draw/talentDrawMotion';
import { TalentView } from '../src/growth/talents/talentView';
import { median, type Result } from './shared/figures';
import { newCanvas, startGame } from './shared/startGame';
import { workTimes } from './shared/workTimes';

const STEP = 1 / 60;
/** Until the last points have arrived. */
const FRAMES = 380;

/** A draw of five: cards, dice, trails and a counting badge at once. */
export async function run(): Promise<Result[]> {
  const clock = await startGame();
  const canvas = newCanvas();
  const { end } = await openScreen('CampUI', states.talents);
  const found = async <T>(look: () => T | null | undefined | false): Promise<T> => {
    for (;;) {
      const part = look();
      if (part) return part;
      clock.step(STEP);
      await settle();
    }
  };
  const page = await found(() => canvas.getComponentInChildren(TalentView));
  await found(() => page.viewModel.state.value.fiveAvailable && !page.viewModel.state.value.busy);
  // Taken before the draw begins, as the page at rest is what the note compares with.
  const still = median(await workTimes(60, () => clock.step(STEP)));

  page.viewModel.draw(5);
  // A motion that exists but does not play yet gives false, so the stepping goes on.
  await found(() => canvas.getComponentInChildren(TalentDrawMotion)?.isPlaying);
  const times = (await workTimes(FRAMES, () => clock.step(STEP))).sort((a, b) => a - b);
  end();
  const usual = median(times);
  // Of 380 sorted times, index 372 is reported, which leaves out the seven slowest.
  return [
    {
      name: 'frame of a talent draw, all but a few',
      value: times[Math.floor(FRAMES * 0.98)]!,
      limit: 8,
      unit: 'ms',
      note: `usually ${usual.toFixed(2)} ms, the still page ${still.toFixed(2)} ms`,
    },
  ];
}
