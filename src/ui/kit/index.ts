// The parts of which every screen is made. Each function returns a node, ready to be put into a screen.
// gallery/example.ts is one small complete screen: prefab, view and view model.
//
// `put` takes places from the parent's upper left corner, as drawings are measured; `pin` keeps a part at an edge.
// Words are a text or the key of one, and `setText` changes what a part says. gallery.html shows all parts in their
// states, and every screen.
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
