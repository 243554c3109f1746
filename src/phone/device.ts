import { inTime } from './in-time';

/** What a sign-in tells the server about the phone. */
export interface PhoneDescription {
  manufacturer: string;
  model: string;
  platform: string;
  version: string;
  uuid: string;
}

/** Values that the phone doesn't tell stay empty: the user can sign in without them. */
export async function describePhone(): Promise<PhoneDescription> {
  const { Device } = await import('@capacitor/device');
  const [info, id] = await Promise.all([
    inTime(Device.getInfo()).catch(() => undefined),
    // A browser makes up its ID, and fails where it has no room to keep it.
    inTime(Device.getId()).catch(() => undefined),
  ]);
  const { manufacturer = '', model = '', operatingSystem: platform = '', osVersion: version = '' } = info ?? {};
  return { manufacturer, model, platform, version, uuid: id?.identifier ?? '' };
}
