/*
 * Checks what confirmationWindow makes of a page's state: the number of the question as subject,
 * the escaped words as params, and a single answer.
 */
import { expect, it, vi } from 'vitest';
import { type CommonTipParams, confirmationWindow } from './confirmation';

it('asks in the words of the page and passes on one answer', () => {
  const answer = vi.fn();
  const question = { sequence: 4, title: '分解', message: '<b>&灯</b>', sureLabel: '好' };
  const window = confirmationWindow((state: { question: typeof question | null }) => state.question, answer);
  expect(window.subject({ question: null })).toBeUndefined();
  expect(window.subject({ question })).toBe(4);

  const param = window.param({ question }) as CommonTipParams;
  expect(param).toMatchObject({ title: '分解', tip: '&lt;b&gt;&amp;灯&lt;/b&gt;', sureLabel: '好' });
  // The params remember that they were answered, so the second call is dropped and only [4, true]
  // arrives.
  param.onResult?.('sure');
  param.onResult?.('cancel');
  expect(answer.mock.calls).toEqual([[4, true]]);
});
