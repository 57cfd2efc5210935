/*
 * Drives the GM panel in a browser page, with a game and a session started anew for each test.
 * Keys are sent as window events, and the panel is looked up on the canvas, so shortcuts, view,
 * view model and the session's server are exercised together.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type PageSession, startSession } from '../../../gallery/openScreen';
import { TestGame } from '../../engine/testing/testGame';
import { accountProtocol } from '../../net/accountProtocol';
import { ViewService } from '../../ui/views/viewService';
import { GmShortcuts } from './gmShortcuts';
import { GmUIView } from './gmView';
import type { GmPanelOptions } from './state/gmModel';

let test: TestGame;
let session: PageSession;
let shortcuts: GmShortcuts;
const options: GmPanelOptions = {
  isDevelop: () => true,
  request: (body) => accountProtocol.request('gm_code', body),
};
const errors = vi.fn();

beforeEach(async () => {
  test = await TestGame.start(180, 400);
  session = await startSession();
  shortcuts = new GmShortcuts(session.services.require(ViewService), options, errors);
  shortcuts.initialize();
});
afterEach(async () => {
  // Disposing starts a close that nobody awaits, so the panel has to be gone before the session
  // and the game end.
  shortcuts.dispose();
  await test.until(() => panel() === null);
  session.end();
  test.end();
  expect(errors).not.toHaveBeenCalled();
});

const panel = () => test.canvas.getComponentInChildren(GmUIView);
const press = (code: string, type = 'keydown') => window.dispatchEvent(new KeyboardEvent(type, { code }));
const opened = async () => {
  await test.until(() => shortcuts.isOpen());
  return panel()!;
};

it('opens with G, sends commands to the game server, and closes with Escape', async () => {
  press('KeyG');
  // A second key-down without a key-up acts like a held key and must not close the panel again.
  press('KeyG');
  const { viewModel, command } = await opened();
  const answer = () => viewModel.state.value.response;
  await viewModel.submit('help', '');
  expect(answer()).toContain('clock <hours>');
  const gold = () => session.server.roleOf('42', 1001).goods.resources.get(101) ?? 0;
  const before = gold();
  // The argument text splits into '101', an empty line and ' 500'; the empty one is dropped, and
  // the answer shows the others trimmed.
  await viewModel.submit(' add ', '101\r\n\n 500');
  expect([answer(), gold()]).toEqual(['OK: add 101 500', before + 500]);

  // What is written there is no shortcut.
  press('KeyG', 'keyup');
  // G was released first, otherwise the held key alone would keep the panel open and the focus
  // would prove nothing.
  command.focus();
  press('KeyG');
  expect(shortcuts.isOpen()).toBe(true);
  command.blur();
  press('Escape');
  await test.until(() => panel() === null);
});

it('gives an opening up that was overtaken', async () => {
  press('KeyG');
  press('Escape');
  // These rounds give the overtaken opening time to finish, so a panel it left behind would be
  // seen.
  for (let frame = 0; frame < 30; frame++) await test.until(() => true);
  expect(panel()).toBeNull();
});
