/*
 * Drives the real main screen in a browser with drags and taps, and reads what can be seen from
 * the tree of nodes. The tests share one running game, started anew for each, and look nodes up by
 * name again at each step, because screens come and go. Waiting is done by running frames until a
 * condition holds. Each test closes its view and ends the screen itself before the game is
 * stopped, and a warning or an error on the console fails it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { passStage } from '../../../devserver/stageProgress';
import { openScreen } from '../../../gallery/openScreen';
import { numberToLong } from '../../base/longValue';
import { settle } from '../../base/settle';
import { EventTrigger, GameEvent } from '../../core/events';
import { Context } from '../../core/serviceContainer';
import type { Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import type { MainUIView } from '../../home/mainUIView';
import { textOf } from '../../ui/kit';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';

let play: TestGame;

beforeEach(async () => {
  // Watched but not silenced: the messages still reach the console, and afterEach finds them in
  // the record.
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level);
  play = await TestGame.start(180, 400);
});

afterEach(() => {
  play.end();
  // Checked after the game has ended, so that complaints made while it shuts down count as well.
  expect(vi.mocked(console.warn).mock.calls).toEqual([]);
  expect(vi.mocked(console.error).mock.calls).toEqual([]);
  vi.restoreAllMocks();
});

/** The first node of that name that can be seen. */
function visible(name: string, below: Node = play.canvas): Node | null {
  for (const child of below.children) {
    // An inactive node hides everything below it, so its children are not searched.
    if (!child.active) continue;
    const found = child.name === name ? child : visible(name, child);
    if (found) return found;
  }
  return null;
}

/**
 * Null when the node cannot be seen, so that a waiting condition simply stays false until it
 * appears.
 */
const words = (name: string) => {
  const node = visible(name);
  return node && textOf(node)?.text;
};

const layer = (type: ViewType) => Context.getService(ViewService)!.getLayerNode(type);

const tap = async (name: string) => {
  // Waits first, since the node may belong to a window that is still opening; the frame at the end
  // lets the effect of the tap be drawn.
  await play.until(() => visible(name) !== null);
  play.tap(visible(name)!);
  await settle();
  play.frame();
};

test('the road behind: chests, sweeps and steps from stage to stage', async () => {
  const { view, end } = await openScreen<MainUIView>('MainUI', {
    role(role) {
      // Passed with 62.50% health, which lies between the chest for 40% and the one for 80%.
      for (const stage of [1001, 1002]) passStage(role, stage, 6250);
    },
  });
  await play.until(() => words('Heading') === '鼠群地窖');
  // A finger to the right looks back, one to the left goes on.
  play.drag([260, 1000], [460, 1010]);
  expect(words('Heading')).toBe('滴水石廊');
  expect(words('HomeHint')).toBe('最佳通关血量：62.50%');
  play.drag([460, 1000], [260, 1010]);
  expect(words('Heading')).toBe('鼠群地窖');
  // The finger moves 70 sideways but 200 up or down, so this does not count as a step to another
  // stage.
  play.drag([360, 1100], [430, 900]);
  expect(words('Heading')).toBe('鼠群地窖');
  await tap('PreviousStage');

  // 62.50% is too little for this chest, so the tap brings a preview with the condition, and
  // nothing is claimed.
  await tap('Reward80');
  await play.until(() => words('Subtitle') === '滴水石廊');
  expect(words('Hint')).toBe('通关血量达到80%可领取');
  await play.until(() => visible('RewardPopup') === null);
  // The chest for 40% is within reach: the same kind of tap collects it and marks it as claimed.
  await tap('Reward40');
  await play.until(() => visible('ObtainedTitle') !== null);
  expect(textOf(visible('Reward40')!.child('ClaimState')!)!.text).toBe('已领取');
  await play.until(() => {
    // Tapped again on each try, because the popup may not take the first tap while it is still
    // appearing.
    play.tapAt(360, 60);
    return visible('RewardPopup') === null;
  });

  await tap('Sweep');
  await play.until(() => visible('ObtainedTitle') !== null);
  expect(words('SweepRemaining')).toBe('剩余次数：4');
  // Closing needs frames to finish, so it is not awaited but watched through isValid.
  void view.close();
  await play.until(() => !view.isValid);
  end();
  play.frame();
});

test('the ways to other stages flank the boss on screens of any height', async () => {
  const { view, end } = await openScreen<MainUIView>('MainUI', {
    role(role) {
      for (const stage of [1001, 1002]) passStage(role, stage, 6250);
    },
  });
  await play.until(() => visible('PreviousStage') !== null);
  // On each height the step has to stand above the chests and below the functions at the side. The
  // height is kept in the result, so that a failure names the screen it happened on.
  const places = [320, 350, 400].map((height) => {
    play.resize(180, height);
    play.frame();
    const step = visible('PreviousStage')!.worldBox;
    const chests = visible('ChestGround')!.worldBox;
    const functions = visible('LeftFunctions')!.worldBox;
    return [height, step.y > chests.y + chests.height, step.y + step.height < functions.y];
  });
  expect(places).toEqual([320, 350, 400].map((height) => [height, true, true]));
  void view.close();
  await play.until(() => !view.isValid);
  end();
  play.frame();
});

test('of two things touched at once the first one wins, and news wait until the battle is over', async () => {
  const { view, end } = await openScreen<MainUIView>('MainUI');
  const touch = async (...names: string[]) => {
    await play.until(() => names.every((name) => visible(name) !== null));
    // The nodes are all found before the first tap, so the second tap hits its target even if the
    // first has begun to change the screen.
    for (const node of names.map((name) => visible(name)!)) play.tap(node);
  };
  await play.until(() => words('Heading') === '幽暗墓道');
  const views = Context.getService(ViewService)!;
  await play.during(views.makeReady(ViewKeys.BattlePass));
  await touch('BattlePass', 'StartBattle');
  await play.until(() => visible('BattlePass', layer(ViewType.POPUP)) !== null);
  // The button still offers the start, so the second touch did not begin a battle behind the
  // popup.
  expect(textOf(visible('Title', visible('StartBattle')!)!)!.text).toBe('开始战斗');
  void views.closeUI(ViewKeys.BattlePass);
  await play.until(() => visible('BattlePass', layer(ViewType.POPUP)) === null);

  // The same in the other order: the battle wins, and the mail must stay shut.
  await touch('StartBattle', 'Mail');
  await play.until(() => visible('BattleScreen') !== null && visible('ScreenTransition') === null);
  EventTrigger.dispatch(GameEvent.MailRewardResult, { reward: [{ base_id: 101, num: numberToLong(5) }] });
  // Half a second of frames, in which the reward would show if it did not wait.
  play.frame(1 / 60, 30);
  await settle();
  expect([visible('MailList'), visible('RewardPopup')]).toEqual([null, null]);
  await touch('Settings');
  await touch('Exit');
  await play.until(() => visible('RewardPopup') !== null);
  expect(visible('StartBattle')).not.toBe(null);

  void view.close();
  await play.until(() => !view.isValid);
  end();
  play.frame();
});
