/*
 * Drives `MainPageHost` with a fake view service that writes each open, show, hide, focus and
 * close into one log. `flush` lets pending work settle, then hands out the log and empties it, so
 * an expectation sees just what happened since the flush before. The fake pages share one
 * `homeVisible`, through which a test plays the battle that takes the whole screen.
 */
import { expect, test, vi } from 'vitest';
import { settle } from '../base/settle';
import { ResourceId } from '../core/config/constants';
import { JsonReader } from '../core/jsonReader';
import { Observable } from '../core/observable';
import { RedDotService } from '../core/redDots';
import { beginApplicationScope } from '../core/serviceContainer';
import { TableReaderService } from '../core/tableReader';
import type { Node } from '../engine';
import { PlayerPrefService } from '../player/playerPref';
import type { ViewService } from '../ui/views/viewService';
import type { UIKey } from '../ui/views/viewTypes';
import { MainPageHost } from './mainPageHost';

// The stage page opens only where it finds these.
const services = beginApplicationScope();
services.register(new TableReaderService({ TableReaderClass: JsonReader, bundleName: '', pathPrefix: '' }));
services.register(new PlayerPrefService());
services.register(new RedDotService());

/**
 * Serves as owner, content root and node of each fake page alike.
 */
const node = { isValid: true, opacity: 255 } as Node;

/** Pages that open when they are told to. */
function start() {
  const log: string[] = [];
  const homeVisible = new Observable(true);
  const views = {
    async openUIInParent(key: UIKey) {
      log.push(`open ${key.path}`);
      return {
        node,
        pageTransitionTarget: null,
        setPageVisible: (visible: boolean) => void log.push(`${visible ? 'show' : 'hide'} ${key.path}`),
        viewModel: { homeVisible, focusResource: (id: ResourceId) => void log.push(`focus ${id}`) },
      };
    },
    // `push` returns the new length, so this writes the entry and answers true in one go.
    closeUI: async (key: UIKey) => log.push(`close ${key.path}`) > 0,
  };
  const chrome = vi.fn();
  const host = new MainPageHost(node, node, views as unknown as ViewService, {
    openFeature: () => {},
    openResourceShop: () => {},
    chrome,
    failed: () => {},
  });
  const flush = async () => {
    await settle();
    return log.splice(0);
  };
  return { host, homeVisible, chrome, flush };
}

test('one page is open at a time, and a battle has the screen for itself', async () => {
  const { host, homeVisible, chrome, flush } = start();
  host.select('Stage');
  expect(await flush()).toEqual(expect.arrayContaining(['open FightUI/FightUI', 'show FightUI/FightUI']));
  homeVisible.value = false;
  expect(chrome).toHaveBeenLastCalledWith(false);
  expect(await flush()).toEqual(['hide FightUI/FightUI']);
  host.select('Equipment');
  // The new choice resets the host's own flag, so header and navigation return although
  // `homeVisible` is still false.
  expect(chrome).toHaveBeenLastCalledWith(true);
  // Nobody listens to the page that has gone.
  homeVisible.value = false;
  expect(chrome).toHaveBeenLastCalledWith(true);
  expect(await flush()).toEqual([
    'hide FightUI/FightUI',
    'close FightUI/FightUI',
    'open EquipmentUI/EquipmentUI',
    'show EquipmentUI/EquipmentUI',
  ]);
  host.dispose();
  expect(await flush()).toEqual(['close EquipmentUI/EquipmentUI']);
});

test('the shop opens at what was asked for, unless the player has gone on', async () => {
  const { host, flush } = start();
  // No shop page is there yet, so the wish for Gold waits in the host until the page has loaded.
  host.focusResource(ResourceId.Gold);
  host.select('Shop');
  expect(await flush()).toContain('focus 101');
  // Now the page is loaded and selected: the wish goes straight to it, and nothing is opened
  // again.
  host.focusResource(ResourceId.Diamond);
  expect(await flush()).toEqual(['focus 102']);
  host.select('Camp');
  await flush();
  host.focusResource(ResourceId.Gold);
  host.select('Shop');
  // Going to the camp in between discards the waiting wish, so the return to the shop focuses
  // nothing.
  host.select('Camp');
  host.select('Shop');
  expect(await flush()).not.toContain('focus 101');
});
