import { isNative } from './platform';

/**
 * Tells every key in the record of each service of a type on the home network, until the app ends: the keys have no
 * order. A browser hears of them from the server that serves it; a phone build needs a zeroconf plugin here.
 */
export async function browseServices(type: string, found: (key: string) => void): Promise<void> {
  if (isNative) return;
  const { browseOverBridge } = await import('./bridge');
  browseOverBridge((service) => {
    if (service.type === type) Object.keys(service.txtRecord).forEach((key) => found(key));
  });
}
