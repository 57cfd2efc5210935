/*
 * Lays out the screen for creating a role: a hero on a lit spot, a name field and a create button,
 * all on a foot pinned to the lower edge. Field and button are handed to CreateRoleView, which
 * handles the click.
 */
import { Node } from '../../engine';
import { frame } from '../../engine/assets';
import { art, button, input, picture, pin, put } from '../../ui/kit';
import { startupPage } from '../startupArtwork';
import { CreateRoleView } from './createRoleView';

/** Lower part of the screen, counted from its lower edge. */
const FOOT = 902;

export default function buildCreateRoleView(): Node {
  const root = startupPage('CreateRoleView', frame('ui', 'places/hall'));
  const foot = pin(root, new Node('Foot', { width: 720, height: FOOT }), { centerX: 0, bottom: 0 });
  // The x values centre each piece in the width of 720: here 80 + 560 / 2 = 360, and for the
  // button 130 + 460 / 2 = 360.
  put(foot, picture(art('lamp-glow'), { width: 560, height: 560, opacity: 128 }), 80, 0);
  put(foot, picture(art('shadow'), { width: 256, height: 50 }), 232, 452);
  put(foot, picture(frame('ui', 'art/hero-first'), { name: 'Hero', width: 496, height: 400 }), 104, 89);
  const hint = { key: 'login_nickname_placeholder' } as const;
  const nameEditBox = put(foot, input({ name: 'Name', width: 460, height: 88, hint }), 130, 502);
  const text = { key: 'login_create_role' } as const;
  const create = button('primary', { name: 'Create', text, width: 460, height: 128, size: 46 });
  put(foot, create, 130, 608);
  root.addComponent(CreateRoleView, { nameEditBox, createButton: create });
  return root;
}
