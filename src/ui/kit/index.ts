// The parts of which every screen is made. Each function returns a node, ready to be put into a screen:
//
//   registerPrefab('ui', 'setting/Setting', () => {
//     const root = new Node('Setting', { width: 720, height: 1602 });
//     const panel = root.addChild(windowPanel({ width: 704, height: 808, title: { key: 'setting_title' }, onClose }));
//     const redeem = put(panel, button('primary', { text: { key: 'setting_redeem' } }), 232, 498);
//     root.addComponent(SettingView, { type: ViewType.POPUP, redeem });
//     return root;
//   });
//
// `put` takes places from the parent's upper left corner, as drawings are measured; `pin` keeps a part at an edge.
// Words are a text or the key of one. gallery.html shows all parts in their states.
export * from './badges';
export * from './bars';
export * from './buttons';
export * from './controls';
export * from './items';
export * from './layout';
export * from './lists';
export * from './panels';
export * from './pictures';
export * from './rows';
export * from './slots';
export * from './tabs';
export * from './text';
export * from './theme';
