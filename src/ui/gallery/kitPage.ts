/*
 * Builds a bare full-size gallery page from one panel picture in the page colour.
 */
import { Node } from '../../engine';
import { colors, picture, piece } from '../kit';

export function kitPage(): Node {
  const page = new Node('Page', { width: 720, height: 1602 });
  page.addChild(picture(piece('panel-inner'), { width: 720, height: 1602, color: colors.page }));
  return page;
}
