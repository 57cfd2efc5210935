import { escapeMarkup } from '../../base/escapeMarkup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { PresentedWindow } from '../../ui/views/windowPresenter';

/** What the common dialog is opened with; what is missing takes the dialog's own default. */
export interface CommonTipParams {
  readonly title?: string;
  /** Marked-up text. */
  readonly tip?: string;
  readonly showCancel?: boolean;
  readonly cancelLabel?: string;
  readonly sureLabel?: string;
  readonly onResult?: (result: 'sure' | 'cancel') => void;
  /** In place of closing the dialog that all share. */
  readonly close?: () => Promise<boolean>;
}

/** A question in the state of a page. */
export interface Confirmation extends Pick<CommonTipParams, 'showCancel' | 'cancelLabel' | 'sureLabel'> {
  /** Another one for every question, so that a late answer to an old one is recognised. */
  readonly sequence: number;
  readonly title: string;
  /** Plain words. */
  readonly message: string;
}

/**
 * The common dialog as the last window of a page. The answer goes to the page with the number of its question;
 * the page then drops the question, which closes the dialog.
 */
export function confirmationWindow<S>(
  questionIn: (state: S) => Confirmation | null | undefined,
  answer: (sequence: number, sure: boolean) => void,
): PresentedWindow<S> {
  return {
    view: ViewKeys.CommonTipView,
    subject: (state) => questionIn(state)?.sequence,
    param: (state): CommonTipParams => {
      const { sequence, title, message, ...looks } = questionIn(state)!;
      let answered = false;
      return {
        ...looks,
        title,
        tip: escapeMarkup(message),
        onResult: (result) => {
          if (answered) return;
          answered = true;
          answer(sequence, result === 'sure');
        },
        close: async () => true,
      };
    },
  };
}
