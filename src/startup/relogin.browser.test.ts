/*
 * Starts three sessions in one page, each with its own scene and scope of services, and compares
 * what countLeaks finds in them. Every session opens a window, shows a toast and the reconnect
 * overlay, plays music and is counted while all that is still there. It is then left without
 * tidying up, so equal counts mean that the next start has cleared away the one before.
 */
import { expect, it, vi } from 'vitest';
import { AudioService } from '../core/audioService';
import { DeviceService } from '../core/deviceService';
import { GamePrefService } from '../core/gamePref';
import { BindModel, BindViewModel, NoModel, ViewModelBase } from '../core/models';
import { ProgressionService } from '../core/progression';
import { RedDotService, RedDotType } from '../core/redDots';
import { beginApplicationScope, Context } from '../core/serviceContainer';
import { LocalizationService } from '../core/text/localization';
import { Canvas, Component, game, Node, Scene } from '../engine';
import { assets, registerPrefab } from '../engine/assets';
import { countLeaks } from '../engine/testing/leaks';
import { TestGame } from '../engine/testing/testGame';
import { ProgressionPresentation } from '../ui/guide/progressionPresentation';
import { button, redDot, tabs, windowPanel } from '../ui/kit';
import { ReConnectViewUI } from '../ui/views/reconnectView';
import { ViewBase } from '../ui/views/viewBase';
import { CustomViewLoadingUI } from '../ui/views/viewLoading';
import { ViewService } from '../ui/views/viewService';
import { UIKey, ViewType } from '../ui/views/viewTypes';
import { GlobalClickEffect } from '../ui/widgets/globalClickEffect';
import { RichToast } from '../ui/widgets/richToast';
import { ToastService } from '../ui/widgets/toastService';
import '../ui/views/sharedPrefabs';

/**
 * One counter for all sessions: the view models are made by the framework, and the test never
 * holds one itself.
 */
const disposed = vi.fn();

@BindModel(NoModel)
class ViewModel extends ViewModelBase<NoModel> {
  override dispose() {
    disposed();
  }
}

@BindViewModel(ViewModel)
class Letter extends ViewBase<ViewModel> {
  override type = ViewType.POPUP;
  protected override onCreate() {}
}

/**
 * Bundle and prefab name must agree with registerPrefab below and with the bundle that the test
 * adds.
 */
const Mail = new UIKey('Letter', 'letters');
registerPrefab('letters', 'Letter', () => {
  const root = new Node('Letter', { width: 720, height: 1602 });
  root.addComponent(Letter);
  const panel = windowPanel({
    width: 600,
    height: 800,
    title: { key: 'mail_title_label' },
    onClose: () => {},
  });
  // Texts by key, tabs and a red dot give the window something that could be left behind.
  root.addChild(panel);
  panel.addChild(tabs({ width: 600, tabs: [{ name: 'All', text: 'All' }], onSelect: () => {} }));
  redDot(panel.addChild(button('primary', { text: { key: 'common_claim' } })), [RedDotType.Mail]);
  return root;
});

/** What the start-up does with a scene: a new scope whose services find the new canvas. */
class Launcher extends Component {
  override onLoad() {
    // Begun before anything is registered: the services below belong to the new scope, where the
    // test looks them up by class.
    const scope = beginApplicationScope();
    scope.register(new LocalizationService());
    scope.register(new GamePrefService());
    scope.register(new AudioService({ bundleName: 'audio', pathPrefix: '' }));
    scope.register(new DeviceService());
    const views = scope.register(new ViewService({ ViewLoadingUIClass: CustomViewLoadingUI }));
    scope.register(new ToastService(RichToast));
    // The one entry has the type that the button of the letter watches.
    scope.register(new RedDotService()).replace([{ base_id: RedDotType.Mail, args: [], status: 2 }]);
    // Reads an empty list and has two functions that do nothing, so it needs no server.
    const progression = new ProgressionService(
      { read: async () => [] },
      async () => {},
      () => {},
    );
    scope.register(progression);
    // Comes after the views and the progression because it is built from both.
    scope.register(new ProgressionPresentation(views, progression));
    // The overlay and the click effect need this canvas, so the view service has to exist by now.
    const { canvas } = views.getViewLoadingUI();
    const overlay = scope.register(new ReConnectViewUI(canvas!));
    views.getLayerNode(ViewType.RECONNECT).addChild(overlay.node);
    this.node.addComponent(GlobalClickEffect).initialize(canvas!.node);
  }
}

function launchScene(): Scene {
  const scene = new Scene('game');
  // Added ahead of the launcher, whose onLoad creates services that look for a canvas.
  scene.addChild(new Node('Canvas')).addComponent(Canvas);
  scene.addChild(new Node('Launcher')).addComponent(Launcher);
  return scene;
}

const settle = async (test: TestGame) => {
  // Frames alone would not let timers and promises run, so each is followed by a real pause: 8
  // rounds make 0.8 of game time and some 40 ms of waiting.
  for (let i = 0; i < 8; i++) {
    test.frame(0.1);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
};

it('leaves no service, subscription or node of the session before', async () => {
  const test = await TestGame.start(360, 801);
  // Loaded once ahead of the loop, so that the first session does not differ from the others by
  // this work.
  for (const bundle of ['resources', 'common', 'audio']) await assets.loadBundle(bundle);
  assets.addBundle('letters');
  const counts: Record<string, number>[] = [];
  for (let session = 0; session < 3; session++) {
    const before = Context.getService(ViewService);
    game.runScene(launchScene());
    const views = Context.getService(ViewService)!;
    // A service carried over from the former session would make the equal counts below worthless.
    expect(views).not.toBe(before);
    await views.openUI(Mail);
    Context.getService(ToastService)!.showToast({ message: 'hello' });
    const overlay = Context.getService(ReConnectViewUI)!;
    await overlay.ready;
    overlay.show();
    await Context.getService(AudioService)!.playBgm('BGM');
    await settle(test);
    counts.push(countLeaks());
    // Only the windows of former sessions are gone by now: 0 in the first round, 1 in the second,
    // 2 in the third. A higher number would mean that one was disposed twice or too early.
    expect(disposed).toHaveBeenCalledTimes(session);
    // The session ends in the middle of things.
    void views.closeUI(Mail);
    Context.getService(ToastService)!.showToast({ message: 'one more' });
  }
  // Ties the comparison to something real: the music that is playing must be counted, or counts
  // that miss it would be equal as well.
  expect(counts[0]!.sounds).toBe(1);
  // The first session is the measure. Music that was left behind would show here as 2 sounds
  // instead of 1.
  expect(counts[1]).toEqual(counts[0]);
  expect(counts[2]).toEqual(counts[0]);
  // An empty scene and a new scope take down the last session too, before the test game ends.
  game.runScene(new Scene('End'));
  Context.beginSceneScope();
  test.end();
});
