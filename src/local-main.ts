import { createAppRouter } from '@/app/screen/routes';
import { localRoutes, mayOpenRoute, openLocalScreen, setUpLocalAccess } from '@/local/entry';
import { localPanels, localScreens } from '@/templates/local/pages';
import { startPage } from '@/templates/start-page';
import { localEvents } from './local-server-events';

setUpLocalAccess();
const router = createAppRouter(localRoutes, localScreens, {
  panels: localPanels,
  open: () => openLocalScreen(localEvents),
});
router.beforeEach(mayOpenRoute);
void startPage(router);
