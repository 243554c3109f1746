/** What a sign-in tells the server about the phone. */
export interface DeviceDescription {
  manufacturer: string;
  model: string;
  platform: string;
  version: string;
  uuid: string;
}

export async function describeDevice(): Promise<DeviceDescription> {
  const { Device } = await import('@capacitor/device');
  // A browser makes up its ID, and fails where it has no room to keep it.
  const id = Device.getId().catch(() => ({ identifier: '' }));
  const [info, { identifier }] = await Promise.all([Device.getInfo(), id]);
  const { manufacturer, model, operatingSystem, osVersion } = info;
  return { manufacturer, model, platform: operatingSystem, version: osVersion, uuid: identifier };
}
