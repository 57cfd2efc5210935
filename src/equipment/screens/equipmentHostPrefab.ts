/*
 * Builds the node tree of the equipment entry, a content area over the full page with the tab bar
 * pinned above it, and hands both to the view.
 */
import { Node } from '../../engine';
import { pin, tabs } from '../../ui/kit';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { EQUIPMENT_TABS } from '../state/equipmentContracts';
import { EquipmentHostView } from './equipmentHostView';

const TITLES = {
  Equipment: { key: 'stage_equipment' },
  Forge: { key: 'equipment_forge' },
  Gems: { key: 'equipment_gems' },
} as const;

export default function equipmentHost(): Node {
  const root = new Node('EquipmentUI', { width: 720, height: 1602 });
  const contentRoot = pin(root, new Node('ContentRoot'), { left: 0, right: 0, top: 0, bottom: 0 });
  const bar = tabs({
    width: 720,
    tabs: EQUIPMENT_TABS.map((name) => ({ name, text: TITLES[name], toCome: name !== 'Equipment' })),
    // Read on selection only, by which time the view below exists.
    onSelect: (name) => view.select(name),
  });
  // Added after the content area, which covers the same place.
  pin(root, bar, { top: 152, centerX: 0 });
  const layout = root.addComponent(PageLayout);
  const view = root.addComponent(EquipmentHostView, { layout, contentRoot, tabs: bar });
  return root;
}
