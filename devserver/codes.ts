/*
 * Redeems gift codes, each at most once per role, and answers failures with ret 0 and a reason
 * instead of a refusal.
 */
import type { t_reward } from '../src/net/schema/common';
import { bagHasRoom } from './equipment';
import { grant, holdsEquipment } from './goods';
import type { Handlers } from './requests';
import type { Goods } from './tables';

/** Each works once for every role. */
const CODES: Readonly<Record<string, readonly Goods[]>> = {
  LANTERN: [
    { id: 101, num: 2000 },
    { id: 102, num: 200 },
  ],
  NIGHTWATCH: [
    { id: 106, num: 1000 },
    { id: 80002, num: 1 },
  ],
};

/** The codes that were used. */
export type CodeState = Set<string>;

const failure = (info: string) => ({ ret: 0, info, reward_list: [] as t_reward[] });

export const codeHandlers = {
  redeem_code(role, { code = '' }) {
    // Typed " lantern " becomes LANTERN, the form in which codes are listed and remembered.
    const name = code.trim().toUpperCase();
    const goods = Object.hasOwn(CODES, name) ? CODES[name] : undefined;
    if (!goods) return failure('兑换码无效');
    if (role.codes.has(name)) return failure('兑换码已使用');
    // Checked before the code is marked as used, so that a full bag does not cost the player the
    // code.
    if (holdsEquipment(goods) && !bagHasRoom(role)) return failure('装备背包已满');
    role.codes.add(name);
    return { ret: 1, info: '兑换成功', reward_list: grant(role, goods) };
  },
} satisfies Handlers;
