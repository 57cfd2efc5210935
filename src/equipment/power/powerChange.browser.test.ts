/*
 * Checks in whole screens that the power banner neither covers the result of strengthening nor
 * appears during a battle. `open` starts a small game with a named gallery state and returns
 * `power`, which looks the banner up anew on each call, since it is built only with the first
 * change.
 */
import { expect, it } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { STATES } from '../../../gallery/states';
import { EventTrigger, GameEvent } from '../../core/events';
import type { Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { textOf } from '../../ui/kit';
import { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { EquipmentStrengthView } from '../screens/equipmentStrengthView';
import { PowerChangeView } from './powerChangeView';

async function open(name: string) {
  const test = await TestGame.start(360, 640);
  const { screen, ...state } = STATES[name]!;
  const { services, end } = await test.during(openScreen(screen, state));
  const views = services.require(ViewService);
  const power = () => views.getLayerNode(ViewType.DIALOG).getComponentInChildren(PowerChangeView);
  return { test, views, power, end };
}

it('leaves the result of strengthening in sight', async () => {
  const { test, views, power, end } = await open('strengthen-result');
  await test.until(() => power()?.node.active === true);
  const edge = (node: Node, share: 0 | 1) =>
    node.toWorld(0, node.localBox.y + share * node.localBox.height).y;
  const { message } = views.getLayerNode(ViewType.POPUP).getComponentInChildren(EquipmentStrengthView)!;
  // In world height the banner must end before the message begins, so the two cannot overlap.
  expect(edge(power()!.ground, 1)).toBeLessThan(edge(message, 0));
  end();
  test.end();
});

it('leaves the trophy of a battle in sight', async () => {
  const { test, views, power, end } = await open('stage-passed');
  const change = (previous: string, current: string) =>
    EventTrigger.dispatch(GameEvent.PlayerFightChanged, { previous, current });
  const isShown = () => power()?.node.active === true;
  // This change loads and builds the banner. The later one then shows without waiting, which the
  // check straight after `endBattle` relies on.
  change('900', '1000');
  await test.until(isShown);
  await test.until(() => !isShown());
  const endBattle = views.take()!;
  change('1000', '1200');
  change('1200', '1500');
  expect(isShown()).toBe(false);
  endBattle();
  expect(isShown()).toBe(true);
  // Both changes were joined while the views were taken: from 1000 to 1500, not the last step of
  // 300.
  expect(textOf(power()!.delta)!.text).toBe('+500');
  end();
  test.end();
});
