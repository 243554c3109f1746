import { abilities } from '@/app/garden/capabilities';
import { firmwareOffer } from '@/devices/gateway/firmware-update';
import { change } from '@/protocol/change';
import type { SystemParameters } from '@/protocol/system-parameters';
import { systemParameters } from '@/services/account';

/** On the home network a gateway takes plans of whole minutes, one for each device. */
export function setLocalAbilities(): void {
  change(abilities, {
    seconds: false,
    volumes: false,
    pulsesInDevice: false,
    severalIntervalPlans: false,
    slotEditing: false,
    valveQuestion: false,
    firmwareTest: false,
    cameraRefusal: true,
    nameWidth: 20,
    spareSlots: 1,
    alertEmailLength: 50,
    dismissalPeriods: 1,
    rainWindow: 1,
    rainButton: 'save',
    priceWithTwoDecimals: true,
    ownerList: false,
    storesPositions: false,
    slotMax: localLimits.totalSlotCnt,
    missingReport: { everyRun: true, afterReport: 68, afterList: 64 },
  } satisfies typeof abilities);
}

/** This page knows one line of firmware, for gateways with two stores. */
export function setLocalFirmware(): void {
  firmwareOffer.latest = () => systemParameters.value.gVerLatest;
  firmwareOffer.storeFor = (gVer) => (({ A: 'B', B: 'A' }) as const)[gVer.charAt(0).toUpperCase()];
}

/** A device list brings the server's limits. Where this page has a limit of its own, that one counts instead. */
export function layLocalLimits(): void {
  systemParameters.value = { ...systemParameters.value, ...localLimits };
}

/** Every kind of battery is judged alike. It is low below `ADC_Low2`, that is from 1350 down. */
const battery = { ADC_Full: 2047, ADC_Low2: 1351, ADC_Lowest: 1310, ADC_shutdown: 1250 };
const nineVolt = {
  ADC_Full: battery.ADC_Full,
  lowPwrADC: battery.ADC_Low2,
  stopWateringADC: battery.ADC_Lowest,
  noPwrADC: battery.ADC_shutdown,
};

const slotCounts = [...'mcoity'].flatMap((mode) => [`${mode}SlotCnt`, `${mode}SlotCntR8`]);

const localLimits = {
  ...battery,
  nineVolt: { 1: nineVolt, 2: nineVolt, 3: nineVolt },
  signalThreshold: 90,
  NumberOfTimers: Infinity,
  ...Object.fromEntries(slotCounts.map((name) => [name, 100])),
  totalSlotCnt: 500,
  gatewayCnt: 3,
  pendravelCnt: 10,
  valveOnMin: 2,
  valveOffMin: 2,
  rainPTh: 3,
  rainFTh: 3,
  rainPThI: 0.12,
  rainFThI: 0.12,
  gVerMonthMode: 30116,
  suspendAllGap: 400,
} satisfies Partial<SystemParameters>;
