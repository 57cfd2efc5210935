import type { ViewModelBase } from '../src/core/models';
import type { ComponentClass } from '../src/engine/core/component';
import type { ViewBase } from '../src/ui/views/viewBase';

/** Looks again and again until there is something, and gives that. */
export async function until<T>(find: () => T | null | undefined | false): Promise<T> {
  for (;;) {
    const found = find();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 16));
  }
}

/** The view model of a page inside a screen, once it has come as far as a state needs it. */
export const pageIn = <VM extends ViewModelBase>(
  { node }: ViewBase,
  Page: ComponentClass<ViewBase<VM>>,
  isReady: (page: VM) => boolean | undefined,
): Promise<VM> =>
  until(() => {
    const page = node.getComponentInChildren(Page)?.viewModel;
    return page && isReady(page) && page;
  });
