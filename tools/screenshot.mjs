// node tools/screenshot.mjs NAME [width height]: a picture of a screen or state of the gallery.
import { pictureFile, withGalleryPage } from './galleryPage.mjs';
import { fail } from './setup.mjs';

const [name, width = '720', height = '1602'] = process.argv.slice(2);
if (!name) fail('Name a screen or a state of the gallery, such as "reward".');

await withGalleryPage(name, { width: Number(width), height: Number(height) }, async (page) => {
  // Pictures that were asked for last, and motions that follow the opening.
  await page.waitForTimeout(700);
  const path = pictureFile(`${name}-${width}x${height}`);
  await page.screenshot({ path });
  console.log(path);
});
