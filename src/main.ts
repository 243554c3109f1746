import { appRoutes, createAppRouter } from '@/app/screen/routes';
import { panels, screens } from '@/templates/pages';
import { startPage } from '@/templates/start-page';
import { openMainScreen } from './main-load';

void startPage(createAppRouter(appRoutes, screens, { panels, open: openMainScreen }));
