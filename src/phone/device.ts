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
  const [info, { identifier }] = await Promise.all([Device.getInfo(), Device.getId()]);
  const { manufacturer, model, operatingSystem, osVersion } = info;
  return { manufacturer, model, platform: operatingSystem, version: osVersion, uuid: identifier };
}
