/*
 * Registers builders for three node trees, a toast, a red dot and a reconnect window, each under a
 * bundle name and a path. Importing the module is what runs the registrations; nothing is
 * exported. The trees come with fixed node names and blank texts, so whoever shows them fills in
 * the wording.
 */
import { Node } from '../../engine';
import { registerPrefab } from '../../engine/assets';
import { RichText } from '../../engine/ui';
import { art, button, colorField, colors, label, panel, picture, piece, plate, richLabel } from '../kit';
import { RichToast } from '../widgets/richToast';

registerPrefab('resources', RichToast.prefabPath, () => {
  const node = new Node('RichToast', { width: 720, height: 88 });
  const strip = node.addChild(picture(piece('toast'), { name: 'Outline' }));
  const text = node.addChild(richLabel('strong', '', { width: 660 }));
  // The component is handed its parts here: the whole node for the opacity, the strip for the
  // outline.
  node.addComponent(RichToast, {
    uiOpacity: node,
    richText: text.getComponent(RichText),
    outlineTransform: strip,
  });
  return node;
});

registerPrefab('common', 'prefab/redDot', () => picture(piece('badge-dot'), { name: 'redDot' }));

registerPrefab('resources', 'Loading/ReConnect', () => {
  const root = new Node('ReConnect', { width: 720, height: 1602 });
  root.addChild(colorField(colors.dim, { name: 'BG', width: 720, height: 1602 }));
  root.addChild(panel('window', { width: 580, height: 440, y: 13 }));
  const bar = root.addChild(plate('title-bar', { name: 'TitleBar', width: 420, y: 233 }));
  root.addChild(label('title', '', { name: 'titleLabel', width: 320, height: 84 })).y = bar.y + 2;

  const hope = root.addChild(new Node('Recovering', { y: 83 }));
  hope.addChild(picture(art('lamp-glow'), { name: 'Glow', width: 280, height: 280, opacity: 204 }));
  hope.addChild(picture(art('spinner'), { name: 'img-jiazai', width: 148, height: 148 }));
  hope.addChild(picture(art('lantern'), { name: 'Lantern', width: 48, height: 88 }));
  // A child of the root and not of `Recovering`, so each of the two can be hidden without the
  // other. Its y of 121 therefore counts from the root, while the lantern in the group stands at
  // the group's 83.
  const burntOut = { name: 'Exhausted', width: 54, height: 99, y: 121, grey: true, color: '#9e9e9e' };
  root.addChild(picture(art('lantern'), burntOut));

  root.addChild(label('strong', '', { name: 'statusLabel', width: 520, height: 110, wrap: true })).y = -89;
  const retry = button('primary', { name: 'retryBtn', text: ' ', width: 300, height: 104, size: 38 });
  root.addChild(retry).y = -113;
  return root;
});
