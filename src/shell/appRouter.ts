import { ViewKeys } from '../ui/views/viewKeys';
import type { ViewService } from '../ui/views/viewService';

export const AppRoutes = Object.freeze({
  loading: ViewKeys.LoadingView,
  login: ViewKeys.LoginView,
  main: ViewKeys.MainUI,
});

/** The first screen of a launch; it leads on by itself. */
export function openInitialRoute(views: ViewService): void {
  void views.openUI(AppRoutes.loading);
}

/** The bag, from wherever the player is. */
export async function openEquipmentManagement(views: ViewService): Promise<void> {
  await views.openUI(AppRoutes.main, { views, entry: 'equipment' });
}
