/*
 * Covers the reward popup without drawing it: the text of an amount, the state made from the
 * params, the completion of items from the tables, and the presenter that lets a newer popup
 * replace an older one. The view model is driven directly, and the presenter gets a fake view
 * service that records what is opened.
 */
import { expect, test, vi } from 'vitest';
import { settle } from '../../base/settle';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { TableReaderBase, TableReaderService } from '../../core/tableReader';
import { text } from '../../core/text/text';
import resources from '../../data/base_resource.json';
import type { ViewService } from '../../ui/views/viewService';
import { type RewardPopupParams, RewardPopupPresenter, rewardCountText } from './rewardPopup';
import { RewardPopupViewModel } from './rewardPopupViewModel';

const GOLD = { baseId: 101, name: '金币', count: '25', quality: 1, icon: 'icon/res/icon_jinbi' };

test('amounts', () => {
  expect(rewardCountText(GOLD)).toBe('×25');
  expect(rewardCountText({ count: '1' })).toBe('×1');
  expect(rewardCountText({ count: '1' }, true)).toBe('');
  expect(rewardCountText({ count: '1', countRange: [1, 3] }, true)).toBe('1~3');
});

test('what was won stays, what can be won goes by itself', () => {
  const shown = (params: Omit<RewardPopupParams, 'close'>) => {
    const viewModel = new RewardPopupViewModel();
    viewModel.initialize({ ...params, close: async () => true });
    // Can be read at once, because initialize sets the state before its first wait.
    return viewModel.state.value;
  };
  expect(shown({ mode: 'obtained', items: [GOLD] })).toMatchObject({
    showClose: true,
    autoCloseSeconds: 0,
    hint: '',
  });
  expect(shown({ mode: 'preview', items: [] })).toMatchObject({
    title: text('reward_preview_title'),
    hint: text('reward_preview_empty'),
    autoCloseSeconds: 4,
  });
  // An empty hint that was given counts, whereas a missing one with no items would bring the text
  // for an empty list.
  expect(shown({ mode: 'obtained', items: [], hint: '' }).hint).toBe('');
});

test('shows things in the frame of their quality, whoever names them', async () => {
  class Tables extends TableReaderBase {
    override async read(_bundle: string, path: string) {
      return path === '/base_resource' ? resources : {};
    }
  }
  const options = { TableReaderClass: Tables, bundleName: '', pathPrefix: '' };
  beginApplicationScope().register(new TableReaderService(options));
  const viewModel = new RewardPopupViewModel();
  // Quality 0 and neither icon nor kind, so the tables are asked; they know 102 with quality 4 and
  // its icon.
  const diamonds = { baseId: 102, name: '钻石', count: '30', quality: 0 };
  viewModel.initialize({ mode: 'preview', items: [diamonds], close: async () => true });
  await settle();
  expect(viewModel.state.value.items).toMatchObject([{ quality: 4, icon: 'icon/res/icon_zuanshi' }]);
  Context.beginSceneScope();
});

test('the newest popup wins, and only its end is told', async () => {
  const open = vi.fn(async (_key: unknown, _params?: object) => null);
  const views = { openUI: open, closeUI: async () => true } as Pick<ViewService, 'openUI' | 'closeUI'>;
  const presenter = new RewardPopupPresenter(views);
  const ends: string[] = [];
  const show = (name: string) =>
    presenter.show({ mode: 'obtained', items: [GOLD], subtitle: name, onClose: () => ends.push(name) });
  // Both calls run before any step of the chain. When the first step comes to open, its request is
  // no longer the newest, so it leaves without opening.
  show('first');
  show('second');
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  expect(open).toHaveBeenCalledOnce();
  const params = open.mock.calls[0]![1] as RewardPopupParams;
  expect(params.subtitle).toBe('second');
  // Closing through the params runs the onClose of the second request; the first was never opened,
  // so its end is not told.
  expect(await params.close()).toBe(true);
  expect(ends).toEqual(['second']);
  // From here on no request is current: close answers false without asking the view service, and a
  // later show does nothing.
  presenter.dispose();
  expect(await params.close()).toBe(false);
  show('late');
  await settle();
  expect(open).toHaveBeenCalledOnce();
});
