import { appRoutes, createAppRouter } from '@/app/routes';
import { openMainScreen } from '@/devices/main-load';
import { panels, screens } from '@/templates/pages';
import { startPage } from '@/templates/start-page';

void startPage(createAppRouter(appRoutes, screens, { panels, open: openMainScreen }));
