/*
 * Holds one item as observable state: `initialize` replaces the whole value with a copy whose
 * `desc` is an empty text when the item brings none.
 */
import type { ItemCellData } from '../../core/items';
import { BindModel, ModelBase, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';

class ItemDetailModel extends ModelBase {}

@BindModel(ItemDetailModel)
export class ItemDetailViewModel extends ViewModelBase<ItemDetailModel> {
  readonly state = new Observable<ItemCellData & { readonly desc: string }>({
    baseId: 0,
    name: '',
    desc: '',
  });

  initialize(item: ItemCellData): void {
    this.state.value = { ...item, desc: item.desc ?? '' };
  }
}
