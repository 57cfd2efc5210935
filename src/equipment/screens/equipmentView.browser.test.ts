/*
 * Opens the whole equipment screen and checks behaviour that depends on timing: looks that load in
 * an unlucky order, a server that stays silent, and a state that changes under a finger. The tests
 * steer this through held-back promises, silent answers and direct calls on the view model. They
 * wait for a visible sign, such as the stage's opacity, before they interfere. Each ends its
 * session and its game itself.
 */
import { describe, expect, it, vi } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { settle } from '../../base/settle';
import { RedDotService, RedDotType } from '../../core/redDots';
import { game } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { PlayerPrefService } from '../../player/playerPref';
import { ViewService } from '../../ui/views/viewService';
import { ViewState, ViewType } from '../../ui/views/viewTypes';
import { RedDot } from '../../ui/widgets/redDot';
import { EquipmentDetailView } from './equipmentDetailView';
import { EquipmentView } from './equipmentView';

it('shows the hero when he wears the newest look, not when an older one was given up', async () => {
  const test = await TestGame.start(180, 400);
  const session = await openScreen('EquipmentUI');
  const find = () => session.view.node.getComponentInChildren(EquipmentView);
  // The first look has to be on before `apply` is replaced, or its late end could raise the
  // opacity in the middle of the test.
  await test.until(() => find()?.stage.opacity === 255);
  const { stage, appearance, viewModel } = find()!;
  const answers: ((worn: boolean) => void)[] = [];
  // Keeps the resolver of each call in the order of the calls, so the test decides when the older
  // and the newer look finish.
  vi.spyOn(appearance, 'apply').mockImplementation(() => new Promise((answer) => answers.push(answer)));

  stage.opacity = 0;
  // Two new states in a row start two looks, and the second overtakes the first.
  for (const canManage of [false, true]) viewModel.state.value = { ...viewModel.state.value, canManage };
  const shown = [];
  for (const [at, worn] of [false, true].entries()) {
    answers[at]!(worn);
    // Lets the code waiting for `apply` run on before the opacity is read. After the older answer
    // it is still 0, after the newer one 255.
    await settle();
    shown.push(stage.opacity);
  }
  expect(shown).toEqual([0, 255]);
  session.end();
  test.end();
});

it('shows what is known already, however long the server takes to say it again', async () => {
  const test = await TestGame.start(180, 400);
  const silent = { silent: true };
  // None of these requests gets an answer, so whatever the page shows must come from what the
  // client knew before.
  const answers = { equip_info: silent, resource_info: silent, advertisement_info: silent };
  const session = await openScreen('EquipmentUI', { answers });
  const find = () => session.view.node.getComponentInChildren(EquipmentView);
  await test.until(() => find()?.stage.opacity === 255);
  expect(find()!.viewModel.state.value.canManage).toBe(true);
  session.end();
  test.end();
});

it('leads to what can be composed', async () => {
  const test = await TestGame.start(180, 400);
  const session = await openScreen('EquipmentUI');
  const find = () => session.view.node.getComponentInChildren(EquipmentView);
  await test.until(() => find()?.viewModel.state.value.canManage === true);
  const dot = find()!.toolbar.find('Synthesize/RedDot')!.getComponent(RedDot)!;
  const dots = session.services.require(RedDotService);
  // Status 2 lights the dot and status 1 puts it out. The dot is read right after the change, so
  // it has to follow without waiting for a frame.
  const shown = [2, 1].map((status) => {
    dots.replace([{ base_id: RedDotType.EquipmentCompose, args: [], status }]);
    return dot.redDotNode!.active;
  });
  expect(shown).toEqual([true, false]);
  session.end();
  test.end();
});

describe('a window about a piece', () => {
  async function openPage(test: TestGame) {
    const session = await openScreen('EquipmentUI');
    const page = () => session.view.node.getComponentInChildren(EquipmentView);
    await test.until(() => page()?.viewModel.state.value.canManage === true);
    const windows = session.services.require(ViewService).getLayerNode(ViewType.POPUP);
    // Looked up afresh on every call, as is the button below, because the window comes later and
    // its card may be replaced while a test runs.
    const window = () => windows.getComponentInChildren(EquipmentDetailView);
    const action = () => window()!.panelHolder.find('Card/EquipmentAction0');
    return { ...session, page: page()!.viewModel, window, action };
  }

  it('keeps a touch that is under way when diamonds come, and when the answer to the lock does', async () => {
    const test = await TestGame.start(360, 801);
    const { services, page, window, action, end } = await openPage(test);
    // The action is recorded but not carried out, so the piece stays on and the window keeps its
    // subject.
    const perform = vi.spyOn(page, 'perform').mockReturnValue();
    page.showSlot('weapon');
    await test.until(() => window()?.state === ViewState.READY);
    // Taken before anything changes, so that the finger goes down and up at the same point.
    const { x, y } = action()!.toWorld(0, 0);
    game.input.start(1, x, y);
    // The finger is still down here. Redrawing the card now would remove the button under it, and
    // the touch would end without a click.
    services.require(PlayerPrefService).updateResources([{ id: 102, num: 99 as never }]);
    test.frame();
    const locked = () => page.state.value.panel?.detail?.item.locked;
    page.toggleLock(page.state.value.panel!.itemId!);
    await test.until(() => locked() === true && page.state.value.canManage);
    game.input.end(1, x, y);
    expect(perform).toHaveBeenCalledWith('take-off');
    // The card under the finger is still the old one. That it is replaced afterwards shows that
    // the redrawing was put off, not dropped.
    const card = action()!.parent;
    await test.until(() => action()?.parent !== card);
    end();
    test.end();
  });

  it('says all from its first moment, also while the server takes its time', async () => {
    const test = await TestGame.start(360, 801);
    const { server, page, window, action, end } = await openPage(test);
    // Silenced only after the page has opened, so the reload below stays unanswered while the
    // earlier data is there.
    server.switches.misbehaviours.set('equip_info', { silent: true });
    page.reload();
    page.showSlot('weapon');
    await test.until(() => window() !== null);
    // Checked as soon as the window is found, with no further wait: its button must not depend on
    // the answer that is still out.
    expect(action()).not.toBeNull();
    end();
    test.end();
  });
});
