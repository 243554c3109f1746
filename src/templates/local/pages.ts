import type { MainContent } from '@/app/screen/routes';
import { page, panels, screens } from '@/templates/pages';

/** The screens of the page for the home network. */
export const localScreens = { home: page(() => import('./LocalStart.vue')), main: screens.main };

const { addDevice, addGateway, wateringHistory } = panels;
const { sevenDayEditor, calendarEditor, oddEvenEditor, intervalEditor, monthEditor } = panels;

/** The panels of that page: some have layouts of their own, the others are the app's. */
export const localPanels: MainContent['panels'] = {
  deviceList: page(() => import('./LocalDeviceList.vue')),
  device: page(() => import('./LocalDeviceDetails.vue')),
  gateway: page(() => import('./LocalGatewayDetails.vue')),
  option: page(() => import('./LocalOptions.vue')),
  addDevice,
  addGateway,
  wateringHistory,
  sevenDayEditor,
  calendarEditor,
  oddEvenEditor,
  intervalEditor,
  monthEditor,
};
