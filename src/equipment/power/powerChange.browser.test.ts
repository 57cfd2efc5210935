import { expect, it } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { STATES } from '../../../gallery/states';
import type { Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { EquipmentStrengthView } from '../screens/equipmentStrengthView';
import { PowerChangeView } from './powerChangeView';

it('leaves the result of strengthening in sight', async () => {
  const test = await TestGame.start(360, 640);
  const { screen, ...state } = STATES['strengthen-result']!;
  const { services, end } = await test.during(openScreen(screen, state));
  const views = services.require(ViewService);
  const power = () => views.getLayerNode(ViewType.DIALOG).getComponentInChildren(PowerChangeView);
  await test.until(() => power()?.node.active === true);
  const edge = (node: Node, share: 0 | 1) =>
    node.toWorld(0, node.localBox.y + share * node.localBox.height).y;
  const { message } = views.getLayerNode(ViewType.POPUP).getComponentInChildren(EquipmentStrengthView)!;
  expect(edge(power()!.ground, 1)).toBeLessThan(edge(message, 0));
  end();
  test.end();
});
