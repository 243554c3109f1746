import { Capacitor, registerPlugin } from '@capacitor/core';
import { isAndroid } from './platform';

/**
 * What a phone build's plugin "Zeroconf" has to do; without one, as in a browser, nothing is ever found. iOS wants the
 * service types among the app's `NSBonjourServices`.
 */
export interface ZeroconfPlugin {
  watch(services: { type: string; domain: string; addressFamily: 'ipv4' | 'any' }): Promise<void>;
  addListener(event: 'service', listener: (service: FoundService) => void): Promise<unknown>;
}

interface FoundService {
  /** Only a "resolved" service has its record. */
  action: 'added' | 'resolved' | 'removed';
  txtRecord?: Record<string, string>;
}

const plugin = registerPlugin<ZeroconfPlugin>('Zeroconf');

/** Tells the first key in the record of each service of a type on the home network, until the app ends. */
export async function browseServices(type: string, found: (firstKey: string) => void): Promise<void> {
  if (!Capacitor.isPluginAvailable('Zeroconf')) return;
  await plugin.addListener('service', ({ action, txtRecord = {} }) => {
    const [key] = Object.keys(txtRecord);
    if (action === 'resolved' && key) found(key);
  });
  await plugin.watch({ type, domain: 'local.', addressFamily: isAndroid ? 'ipv4' : 'any' });
}
