/*
 * Puts together the node tree of the login screen and hands its live parts to the LoginView
 * component, which supplies the behaviour. The account field, the login buttons and the health
 * notice hang on one strip pinned to the lower edge, while the age mark is pinned to the page
 * itself. Both login buttons are built here, whatever the platform.
 */
import { Node } from '../../engine';
import { frame } from '../../engine/assets';
import { EditBox } from '../../engine/ui';
import { art, button, colors, input, label, picture, pin, put } from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import { startupPage } from '../startupArtwork';
import { LoginView } from './loginView';

/** Height of everything at the lower edge. */
const FOOT = 420;

export default function buildLoginView(): Node {
  const root = startupPage('LoginView', frame('resources', 'places/login'));
  pin(root, ageMark(), { right: 22, top: 28 });
  const foot = pin(root, new Node('Foot', { width: 720, height: FOOT }), { centerX: 0, bottom: 0 });
  const hint = { key: 'login_account_placeholder' } as const;
  const account = input({ name: 'Account', width: 460, height: 88, hint, size: 28, align: 'center' });
  // The strip is 720 wide, so controls 460 wide at 130 leave 130 on either side. The field ends at
  // 22 + 88 = 110, clear of the buttons at 126.
  put(foot, account, 130, 22);
  const large = { width: 460, height: 128, size: 46 } as const;
  const login = button('primary', { ...large, name: 'Login', text: { key: 'login_enter_game' } });
  const brand = label('buttonAccent', 'TapTap', { size: 40 });
  const tapTap = button('primary', {
    ...large,
    name: 'TapTapLogin',
    text: { key: 'login_title' },
    more: [brand],
  });
  // Both buttons take the same place, which works because LoginView.onCreate makes one of them
  // active and the other inactive.
  for (const node of [login, tapTap]) put(foot, node, 130, 126);
  const health = put(foot, healthNotice(), 20, 272);
  root.addComponent(LoginView, {
    account,
    nameEditBox: account.getComponentInChildren(EditBox)!,
    loginButton: login,
    tapTapLoginButton: tapTap,
    healthNotice: health,
  });
  return root;
}

function healthNotice(): Node {
  const node = new Node('Health', { width: 680, height: 134 });
  const words = label(
    'body',
    { key: 'login_health_notice' },
    { width: 680, height: 134, wrap: true, size: 21, color: colors.textSoft },
  );
  node.addChild(words);
  // LoginView listens for a click on this node to open the filing page.
  node.addComponent(QBButton, { transition: 'none' });
  return node;
}

/** The wording is laid down by the authorities and the same in every language. */
function ageMark(): Node {
  const node = picture(art('age-mark'), { name: 'AgeMark', width: 92, height: 118 });
  put(node, label('heading', '12+', { width: 92, height: 66, size: 38, color: colors.textBright }), 0, 6);
  const words = label('caption', '适龄提示', { width: 88, height: 34, size: 20, color: colors.outline });
  put(node, words, 2, 79);
  return node;
}
