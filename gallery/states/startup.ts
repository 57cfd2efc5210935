/*
 * Lists the screens around login, role creation, renaming and announcements. The server choice is
 * the one that needs an `open` of its own, since its list lives in a model and not in a param.
 */
import { type GatewayServer, GatewayServerState } from '../../src/net/gateway/gatewayTypes';
import { SeletServerModel } from '../../src/startup/login/seletServerModel';
import { ViewKeys } from '../../src/ui/views/viewKeys';
import type { NamedState, States } from '../states';

const NAMES = ['灯火一区', '灯火二区', '寒鸦墓地', '迷雾长廊', '沉钟礼堂', '枯井', '旧城门', '白塔', '渡口'];

const serverList = (length: number): NamedState => ({
  screen: 'SeletServerView',
  open(views) {
    const { Maintenance, Open } = GatewayServerState;
    // A length of 5 takes the first five of the nine names; the third is in maintenance.
    const servers = NAMES.slice(0, length).map(
      (name, i): GatewayServer => ({
        id: i + 1,
        name,
        ws_url: 'ws://page/game',
        cli_state: i === 2 ? Maintenance : Open,
      }),
    );
    // Filled in before the view opens, so the list is there from the start.
    SeletServerModel.applyGatewayServerList(servers);
    return views.openUI(ViewKeys.SeletServerView);
  },
});

export const states: States = {
  login: { screen: 'LoginView' },
  'login-servers': serverList(5),
  'login-servers-many': serverList(9),
  'create-role': { screen: 'CreateRoleView' },
  rename: { screen: 'ReNameView' },
  'rename-wait': {
    screen: 'ReNameView',
    role: ({ profile, game }) => {
      // Milliseconds become whole seconds here, and 500000 of them are nearly six days ahead.
      profile.renameAt = Math.floor(game.now() / 1000) + 500000;
    },
  },
  announcement: {
    screen: 'AnnouncementView',
    param: {
      title: '公告',
      content: `亲爱的守灯人：

新的墓道已经开启，感谢你一路守护灯火。

<color=#ffda6a>新增内容</color>
· 新关卡「沉钟礼堂」开放挑战
· 副本「神秘矿洞」新增难度

愿灯火常明。`,
    },
  },
};
