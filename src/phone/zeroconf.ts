import { isNative } from './platform';

/**
 * Calls `found` with every key in the records of all services of this type on the home network, until the app ends. The
 * keys have no order. A browser gets them from the server of the page; a phone build needs a zeroconf plugin here.
 */
export async function browseServices(type: string, found: (key: string) => void): Promise<void> {
  if (isNative) return;
  const { browseOverBridge } = await import('./bridge');
  browseOverBridge((service) => {
    if (service.type === type) Object.keys(service.txtRecord).forEach((key) => found(key));
  });
}
