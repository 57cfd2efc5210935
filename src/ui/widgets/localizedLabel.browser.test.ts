/*
 * Mounts real labels in a test game and reads what `LocalizedLabel` wrote into the texts beside
 * it. The cases cover how parameters are parsed, when a language change is followed, and the hint
 * of an edit box. After each test the event table must be empty, so a component that stays
 * subscribed past its end fails the test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { EventTrigger, GameEvent } from '../../core/events';
import { Context } from '../../core/serviceContainer';
import { LocalizationService } from '../../core/text/localization';
import { Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { EditBox, Label } from '../../engine/ui';
import { LocalizedLabel } from './localizedLabel';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start();
});
afterEach(() => {
  Context.beginSceneScope();
  test.end();
  expect(Reflect.get(EventTrigger, '_subscriptions')).toEqual(new Map());
});

function label(props: Partial<Pick<LocalizedLabel, 'key' | 'params' | 'placeholder'>>) {
  const node = new Node('Text', { width: 300, height: 60 });
  const shown = node.addComponent(Label);
  const localized = node.addComponent(LocalizedLabel, props);
  test.canvas.addChild(node);
  return { node, shown, localized };
}

// Unfilled places keep their braces. Only the first "=" splits a pair, so `max` becomes "a=b";
// "=1" and "hp" are dropped for want of a name or a sign. One boolean spoils the whole JSON
// object.
it.each([
  ['', 'HP: {hp}/{max}'],
  ['hp=5, max = a=b', 'HP: 5/a=b'],
  ['=1,hp,max=9', 'HP: {hp}/9'],
  ['{"hp":0,"max":"9"}', 'HP: 0/9'],
  ['{"hp":0,"max":true}', 'HP: {hp}/{max}'],
  ['{hp=5', 'HP: {hp}/{max}'],
])('reads the parameters "%s"', (params, expected) => {
  expect(label({ key: 'battle_health', params }).shown.text).toBe(expected);
});

it('follows the language while it is enabled', async () => {
  const tables: Record<string, object> = { 'localization/en': { common_confirm: 'OK' } };
  const service = new LocalizationService({ loadTable: async (path) => tables[path] });
  Context.getContainer().register(service);
  const on = label({ key: 'common_confirm' });
  const off = label({ key: 'common_confirm' });
  off.localized.enabled = false;
  await service.setLanguage('en');
  // The disabled label keeps its old text, and catches up when it is enabled again.
  expect([on.shown.text, off.shown.text]).toEqual(['OK', '确认']);
  off.localized.enabled = true;
  expect(off.shown.text).toBe('OK');

  on.node.destroy();
  EventTrigger.dispatch(GameEvent.LanguageChanged, 'en');
});

it('writes the hint of an edit box and leaves what was typed', () => {
  const { node, shown, localized } = label({ placeholder: true });
  const box = node.addComponent(EditBox);
  box.text = '守夜人';
  localized.key = 'rename_placeholder';
  // Setting `key` writes nothing by itself.
  localized.refresh();
  expect([box.placeholder, box.text, shown.text]).toEqual(['点击输入新名字', '守夜人', '']);
});
