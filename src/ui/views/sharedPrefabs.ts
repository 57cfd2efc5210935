import { Node } from '../../engine';
import { registerPrefab } from '../../engine/assets';
import { RichText } from '../../engine/ui';
import { colorField, colors, iconPicture, label, picture, piece, richLabel } from '../kit';
import { QBButton } from '../widgets/qbButton';
import { RichToast } from '../widgets/richToast';

registerPrefab('resources', RichToast.prefabPath, () => {
  const node = new Node('RichToast', { width: 720, height: 88 });
  const strip = node.addChild(picture(piece('toast'), { name: 'Outline' }));
  const text = node.addChild(richLabel('strong', '', { width: 660 }));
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
  root.addChild(colorField(colors.dimResult, { name: 'BG', width: 720, height: 1602 }));
  const title = label('title', '', { name: 'titleLabel', width: 640, height: 60 });
  const status = label('strong', '', { name: 'statusLabel', width: 600, height: 110, wrap: true });
  root.addChild(title).y = 150;
  root.addChild(status).y = 55;
  root.addChild(iconPicture('refresh', 96, { name: 'img-jiazai', y: -80 }));
  const retry = root.addChild(
    picture(piece('button-primary'), { name: 'retryBtn', width: 300, height: 100, y: -150 }),
  );
  retry.addChild(label('buttonAccent', '', { width: 260, height: 60 })).y = 5;
  retry.addComponent(QBButton);
  return root;
});
