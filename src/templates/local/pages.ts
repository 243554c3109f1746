import type { MainContent } from '@/app/screen/routes';
import { loaderOf, panels, screens } from '@/templates/pages';

/** The screens of the page for the home network. */
export const localScreens = { home: loaderOf(() => import('./LocalStart.vue')), main: screens.main };

const { addDevice, addGateway, wateringHistory } = panels;
const { sevenDayEditor, calendarEditor, oddEvenEditor, intervalEditor, monthEditor } = panels;

/** The panels of that page: some have layouts of their own, the others are the app's. */
export const localPanels: MainContent['panels'] = {
  deviceList: loaderOf(() => import('./LocalDeviceList.vue')),
  device: loaderOf(() => import('./LocalDeviceDetails.vue')),
  gateway: loaderOf(() => import('./LocalGatewayDetails.vue')),
  option: loaderOf(() => import('./LocalOptions.vue')),
  addDevice,
  addGateway,
  wateringHistory,
  sevenDayEditor,
  calendarEditor,
  oddEvenEditor,
  intervalEditor,
  monthEditor,
};
