import type { ViewModelBase } from '../../core/models';
import type { Observable } from '../../core/observable';
import type { PageParams, TabPageContent } from '../widgets/tabPage';
import { followCalmly } from './followCalmly';
import { ViewBase } from './viewBase';

interface PageState {
  /** The server has not answered yet. */
  readonly busy: boolean;
}

interface PageViewModel<S> extends ViewModelBase {
  readonly state: Observable<S>;
  /** A hidden page has no windows. */
  setVisible(visible: boolean): void;
}

/** A tab's page that draws everything its view model says in one record, for as long as it can be seen. */
export abstract class PageView<VM extends PageViewModel<S>, P extends PageParams, S extends PageState>
  extends ViewBase<VM, P>
  implements TabPageContent
{
  protected abstract render(state: S): void;

  protected override onCreate(): void {
    this.node.active = this.param.initiallyVisible !== false;
    this.viewModel.setVisible(this.node.active);
  }

  /** To be called once everything is in place. */
  protected followState(): void {
    const draw = (state: S) => this.node.activeInHierarchy && this.render(state);
    followCalmly(this, this.viewModel.state, ({ busy }) => busy, draw);
  }

  setPageVisible(visible: boolean): void {
    if (visible === this.node.active) return;
    this.node.active = visible;
    this.viewModel.setVisible(visible);
    // What is known already stands there from the first moment, whatever is under way.
    const { value } = this.viewModel.state;
    if (value.busy && this.node.activeInHierarchy) this.render(value);
  }
}
