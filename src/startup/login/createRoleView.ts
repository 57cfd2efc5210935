/*
 * Sends a request for a new role when the button is clicked. The click passes from the view
 * through the view model to the model, which sends the message. The answer is not handled here:
 * LoginProtoHandler takes it, starts the game and dispatches CreatRoleSuccess, which this view
 * merely logs.
 */
import { EventTrigger, GameEvent } from '../../core/events';
import { BindModel, BindViewModel, ModelBase, ViewModelBase } from '../../core/models';
import type { Node } from '../../engine';
import { NetUtil } from '../../net/netUtil';
import { c2s_proto_id } from '../../net/protocolTable';
import { ViewBase } from '../../ui/views/viewBase';
import { FIRST_HERO_ID } from './gameLogin';

class CreateRoleModel extends ModelBase {
  createPlayerRequest(): void {
    // Carries the same hero id as the request that the login sends for an account without roles.
    NetUtil.send(c2s_proto_id.c2s_create_player, { base_hero_id: FIRST_HERO_ID });
  }
}

@BindModel(CreateRoleModel)
class CreatRoleViewModel extends ViewModelBase<CreateRoleModel> {
  creatRoleRequest(): void {
    this.logInfo('CreatRoleViewModel', '点击创建');
    this.model.createPlayerRequest();
  }
}

/** Asks for the account's role. The login does so by itself, and goes on by itself once there is one. */
@BindViewModel(CreatRoleViewModel)
export class CreateRoleView extends ViewBase<CreatRoleViewModel> {
  /** The server chooses the name. */
  nameEditBox!: Node;
  createButton!: Node;

  protected override onCreate(): void {
    const { viewModel } = this;
    // Hidden, not removed, as the prefab still builds the field.
    this.nameEditBox.active = false;
    this.own(this.createButton.on('click', () => viewModel.creatRoleRequest()));
    this.own(
      EventTrigger.subscribe([GameEvent.CreatRoleSuccess], () =>
        viewModel.logInfo('CreateRoleView', '创建角色成功'),
      ),
    );
  }
}
