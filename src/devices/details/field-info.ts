import { joinText, okPopUp, openPopUp, type PopUp } from '@/app/screen/pop-ups';
import { valveController } from '@/protocol/device-types';
import { Lan } from '@/services/texts';

/** Makes a function that explains one value of a gateway or a device, such as its name or its signal. */
const info = (text: () => string) => (): PopUp => okPopUp(Lan.infoTitle, joinText(text()));

export const explainGatewayName = info(() => Lan.gInfo);
export const explainGatewayType = info(() => Lan.gInfo2);
export const explainGatewayId = info(() => Lan.gInfo3);
export const explainMacAddress = info(() => Lan.gInfo31);
export const explainIpAddress = info(() => Lan.gInfo32);
export const explainGatewayStatus = info(() => Lan.gInfo4);
export const explainGatewayTime = info(() => Lan.gInfo5);
export const explainGatewayPlace = info(() => Lan.gInfo6);
export const explainSleepMode = info(() => `${Lan.tsm1} ${Lan.tsm2}`);
export const explainRadio = info(() => Lan.wmi);
export const explainHistoryDisplay = info(() => Lan.whinfo);
export const explainWaterPrice = info(() => Lan.wfinfo);

export const explainDeviceName = info(() => Lan.tInfo);
export const explainDeviceType = info(() => Lan.tInfo3);
export const explainDeviceId = info(() => Lan.tInfo4);
export const explainDeviceStatus = info(() => Lan.tInfo5);
export const explainSignal = info(() => Lan.tInfo6);
export const explainBattery = info(() => Lan.tInfo7);
export const explainDeviceLocation = info(() => Lan.tInfo2);
export const explainFlowReading = info(() => Lan.fmvNote);
export const explainCheckDespiteAlert = info(() => Lan.pcbci);

/** Explains one of the gateway's settings: which flow rate is shown, or how long weather data counts. */
export function explainGatewaySetting(item: 'frd' | 'wExp'): PopUp {
  if (item === 'frd') return openPopUp('flow-rate-info');
  return okPopUp(Lan.wExp, `${Lan.wExpDesc}\n\n${Lan.wExpDesc2}`);
}

/** Explains the mark of a device whose flow meter isn't connected. */
export const explainMissingFlowMeter = (tType = 0): PopUp =>
  okPopUp(Lan.infoTitle, joinText(valveController.has(tType) ? Lan.nfmv : Lan.nfmt));
