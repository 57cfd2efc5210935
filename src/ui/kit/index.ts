// The parts of which every screen is made. Each function returns a node; see `theme` for colours and text styles.
export * from './badges';
export * from './bars';
export * from './buttons';
export * from './controls';
export * from './items';
export * from './layout';
export * from './panels';
export * from './pictures';
export * from './rows';
export * from './slots';
export * from './tabs';
export * from './text';
export * from './theme';
