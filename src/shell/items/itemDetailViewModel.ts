/*
 * Holds the item that the detail popup shows, with a missing description turned into an empty
 * string so that the view can use it unchecked.
 */
import type { ItemCellData } from '../../core/items';
import { BindModel, NoModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';

@BindModel(NoModel)
export class ItemDetailViewModel extends ViewModelBase<NoModel> {
  readonly state = new Observable<ItemCellData & { readonly desc: string }>({
    baseId: 0,
    name: '',
    desc: '',
  });

  initialize(item: ItemCellData): void {
    this.state.value = { ...item, desc: item.desc ?? '' };
  }
}
