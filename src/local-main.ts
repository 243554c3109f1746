import { createAppRouter } from '@/app/routes';
import { localRoutes, needsGateway, openLocalScreen, setUpLocalAccess } from '@/local/entry';
import { localPanels, localScreens } from '@/templates/local/pages';
import { startPage } from '@/templates/start-page';

setUpLocalAccess();
const router = createAppRouter(localRoutes, localScreens, { panels: localPanels, open: openLocalScreen });
router.beforeEach(needsGateway);
void startPage(router);
