import { expect, it, vi } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { settle } from '../../base/settle';
import { TestGame } from '../../engine/testing/testGame';
import { EquipmentView } from './equipmentView';

it('shows the hero when he wears the newest look, not when an older one was given up', async () => {
  const test = await TestGame.start(180, 400);
  const session = await openScreen('EquipmentUI');
  const find = () => session.view.node.getComponentInChildren(EquipmentView);
  await test.until(() => find()?.stage.opacity === 255);
  const { stage, appearance, viewModel } = find()!;
  const answers: ((worn: boolean) => void)[] = [];
  vi.spyOn(appearance, 'apply').mockImplementation(() => new Promise((answer) => answers.push(answer)));

  stage.opacity = 0;
  for (const canManage of [false, true]) viewModel.state.value = { ...viewModel.state.value, canManage };
  const shown = [];
  for (const [at, worn] of [false, true].entries()) {
    answers[at]!(worn);
    await settle();
    shown.push(stage.opacity);
  }
  expect(shown).toEqual([0, 255]);
  session.end();
  test.end();
});
