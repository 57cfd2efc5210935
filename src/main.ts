import { AppConfig } from './core/config/appConfig';
import { Context } from './core/serviceContainer';
import { game, takesSmallPictures } from './engine';
import { assets, loadFonts } from './engine/assets';
import { buildLaunchScene } from './startup/launcher';
import { ViewKeys } from './ui/views/viewKeys';
import { ViewService } from './ui/views/viewService';

const RETRY_MS = 2000;

/** Until the first screen is open, everything is asked for again and again; the page says when that takes long. */
async function patiently(load: () => Promise<unknown>): Promise<void> {
  for (;;) {
    try {
      await load();
      return;
    } catch (error) {
      console.warn('[Main]', error);
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

// Files for the first screens come while the drawing gets ready, which leaves the script no time to ask for them.
const template = document.querySelector<HTMLTemplateElement>('#at-once');
const atOnce = template?.content;
if (takesSmallPictures())
  for (const link of atOnce?.querySelectorAll<HTMLLinkElement>('[data-small]') ?? [])
    link.href = link.dataset.small!;
document.head.append(atOnce ?? '');
// Named in the page, which browsers ask for anew at every start.
assets.index = template?.dataset.index ?? assets.index;
const fonts = patiently(async () => loadFonts(await assets.loadBundle('resources')));

// With an `await` outside of a function, the build would give every `import()` a small script of its own to fetch.
async function start(): Promise<void> {
  await game.start({ parent: document.getElementById('game')! });
  await fonts;
  game.registerScene(AppConfig.launchSceneName, buildLaunchScene);
  game.runScene(buildLaunchScene());
  await patiently(async () => Context.getService(ViewService)?.openUI(ViewKeys.LoadingView));
  const lantern = document.getElementById('lantern');
  await lantern?.animate({ opacity: 0 }, 300).finished;
  lantern?.remove();
}
void start();
