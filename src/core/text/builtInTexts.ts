import type { TextTable } from './text';

export const builtinZh: TextTable = Object.freeze({});
