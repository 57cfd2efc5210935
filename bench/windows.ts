/*
 * Checks that filling a window with many rows takes hardly longer than with few, for the letters
 * of the mail and the levels of the battle pass. Both use the same comparison, which alternates
 * long and short fills and divides their median times. The mail is filled through its view model,
 * the battle pass through the observable state handed to its window.
 */
import { sendMail } from '../devserver/mail';
import { openScreen } from '../gallery/openScreen';
import { Observable } from '../src/core/observable';
import { game, type ManualClock } from '../src/engine';
import { type ActivityWindowState, activityWindow } from '../src/features/activities/activityWindowState';
import { EMPTY_ACTIVITY } from '../src/features/activities/state/activityContracts';
import type { MailListView } from '../src/features/mail/mailListView';
import { ActivityStatus } from '../src/player/activityInventory';
import { median, type Result } from './shared/figures';
import { newCanvas, startGame } from './shared/startGame';
import { workTimes } from './shared/workTimes';

/** Just enough to fill the window. */
const SHORT = 10;
const LETTERS = 200;
const LEVELS = 100;
const ROUNDS = 40;

const levels = (count: number): ActivityWindowState => {
  const rewards = Array.from({ length: count }, (_, at) => ({
    id: at + 1,
    ordinal: at + 1,
    rewards: [{ baseId: 101, count: '500' }],
    extraRewards: [{ baseId: 102, count: '20' }],
    status: ActivityStatus.Claimable,
    extraStatus: ActivityStatus.Locked,
    adRequirement: at,
  }));
  const snapshot = { ...EMPTY_ACTIVITY, ready: true, level: 1, rewards };
  return activityWindow({ kind: 'battle-pass', snapshot, loading: false, clock: 0 }, 'rewards');
};

/** How much longer it takes to fill a window with many rows than with few, taking turns. */
async function compareFilling(clock: ManualClock, fill: (many: boolean) => void): Promise<number> {
  let many = false;
  const times = await workTimes(2 * ROUNDS, () => {
    many = !many;
    fill(many);
    // The step is part of the measured work, so what a fill leaves to the next frame counts too.
    clock.step(1 / 60);
  });
  // `many` turns true before the first fill, so even positions hold the long fills and odd ones
  // the short.
  const [long, short] = [0, 1].map((turn) => median(times.filter((_, at) => at % 2 === turn)));
  return long! / short!;
}

export async function run(): Promise<Result[]> {
  const clock = await startGame();
  newCanvas();

  const mail = await openScreen<MailListView>('MailListView', {
    role(role) {
      // Letters that the role already has count towards the 200; only the missing ones are sent.
      while (role.mail.size < LETTERS) sendMail(role, 1);
    },
  });
  const { viewModel } = mail.view;
  // Kept from before the first short fill, so that the long ones have all letters to go back to.
  const all = viewModel.model.mailList;
  const letters = await compareFilling(clock, (many) =>
    viewModel.handleInfoUpdate({ mail_list: [...(many ? all : all.slice(0, SHORT))] }),
  );
  mail.end();

  // Starts short while the first fill is long, so every fill changes the number of rows.
  const state = new Observable<ActivityWindowState | null>(levels(SHORT));
  const pass = await openScreen('ActivityList', { param: { state, tab: 'rewards', execute: () => {} } });
  const passLevels = await compareFilling(clock, (many) => {
    state.value = levels(many ? LEVELS : SHORT);
  });
  pass.end();
  game.stop();
  const unit = `of the time for ${SHORT}`;
  return [
    { name: `opening ${LETTERS} letters`, value: letters, limit: 1.5, unit },
    { name: `opening ${LEVELS} levels of the battle pass`, value: passLevels, limit: 1.5, unit },
  ];
}
