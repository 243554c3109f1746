import { okPopUp, openPopUp, type PopUp } from '@/app/screen/pop-ups';
import { valveController } from '@/protocol/device-types';
import { Lan } from '@/services/texts';

/** Makes a function that explains a field on the page of a gateway or a device. */
const info = (text: () => string) => (): PopUp => okPopUp(Lan.infoTitle, { markup: text() });

export const showGNameInfo = info(() => Lan.gInfo);
export const showGTypeInfo = info(() => Lan.gInfo2);
export const showGIdInfo = info(() => Lan.gInfo3);
export const showGMacInfo = info(() => Lan.gInfo31);
export const showIPInfo = info(() => Lan.gInfo32);
export const showGStatusInfo = info(() => Lan.gInfo4);
export const showGTimeInfo = info(() => Lan.gInfo5);
export const showGLocationInfo = info(() => Lan.gInfo6);
export const showGSleepInfo = info(() => `${Lan.tsm1} ${Lan.tsm2}`);
export const showGZigbeeInfo = info(() => Lan.wmi);
export const showWHInfo = info(() => Lan.whinfo);
export const showWfInfo = info(() => Lan.wfinfo);

export const showTNameInfo = info(() => Lan.tInfo);
export const showTTypeInfo = info(() => Lan.tInfo3);
export const showTIdInfo = info(() => Lan.tInfo4);
export const showTStatusInfo = info(() => Lan.tInfo5);
export const showTSignalInfo = info(() => Lan.tInfo6);
export const showTBatteryInfo = info(() => Lan.tInfo7);
export const showTLocationInfo = info(() => Lan.tInfo2);
export const showFlowMeterValue = info(() => Lan.fmvNote);
export const showPccInfo = info(() => Lan.pcbci);

/** Explains one of the gateway's settings: which flow rate is shown, or how long weather data counts. */
export function showGSettingInfo(item: 'frd' | 'wExp'): PopUp {
  if (item === 'frd') return openPopUp('flow-rate-display-modal');
  return okPopUp(Lan.wExp, `${Lan.wExpDesc}\n\n${Lan.wExpDesc2}`);
}

/** Explains the mark of a device whose flow meter isn't connected. */
export const showNoFlowMeter = (tType = 0): PopUp =>
  okPopUp(Lan.infoTitle, { markup: valveController.has(tType) ? Lan.nfmv : Lan.nfmt });
