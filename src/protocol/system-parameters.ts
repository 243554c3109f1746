/** Limits and thresholds that the server may replace as a whole. */
export interface SystemParameters {
  /** Battery readings (ADC values, higher is fuller). */
  ADC_Full: number;
  ADC_Low2: number;
  ADC_Lowest: number;
  ADC_shutdown: number;
  /** Readings of the 9 V batteries of valve controllers, by battery kind (`batt`). */
  nineVolt: Record<1 | 2 | 3, NineVoltThresholds>;
  /** dBm magnitude from which a signal counts as unstable. */
  signalThreshold: number;
  /** A device that holds more seven-day plans than this takes no further one. */
  NumberOfTimers: number;
  /** Most watering pieces per plan and mode; the "R8" limits are those of the twin tap timer. */
  mSlotCnt: number;
  mSlotCntR8: number;
  cSlotCnt: number;
  cSlotCntR8: number;
  oSlotCnt: number;
  oSlotCntR8: number;
  iSlotCnt: number;
  iSlotCntR8: number;
  tSlotCnt: number;
  tSlotCntR8: number;
  ySlotCnt: number;
  ySlotCntR8: number;
  /** Most active pieces of one gateway with firmware below `gVerGM`. */
  totalSlotCnt: number;
  /** Gateways per account, end devices per gateway. */
  gatewayCnt: number;
  pendravelCnt: number;
  /** Smallest remembered eco times that an editor starts with, in minutes. */
  valveOnMin: number;
  valveOffMin: number;
  /** Rain-skip thresholds in mm, and in inches, of past rain and of the forecast. */
  rainPTh: number;
  rainFTh: number;
  rainPThI: number;
  rainFThI: number;
  /** Gateway firmware from which a feature is offered. */
  gVerRainSkip: number;
  gVerMonthMode: number;
  gVerShareDevice: number;
  gVerRmtManualOff: number;
  gVerK4: number;
  gVerK4R: number;
  gVerKV: number;
  gVerR8: number;
  /** Newest firmware: lines A, B, C up to 50000; the same above 50000; lines G, H, S. */
  gVerLatest: number;
  gVerLatest4Mqtt: number;
  gVerLatestv2: number;
  /** Radio module firmware from which the wireless channel can be chosen. */
  cdVer: number;
  enableAppUpgradeGW: boolean;
  showRainSkip: boolean;
  /** Milliseconds between the commands of one request to several devices. */
  suspendAllGap: number;
  maxInvitee: number;
  /** Hours. */
  maxPauseDur: number;
}

interface NineVoltThresholds {
  ADC_Full: number;
  lowPwrADC: number;
  stopWateringADC: number;
  noPwrADC: number;
}

/** In force until the server sends its own. */
export const defaultSystemParameters: Readonly<SystemParameters> = {
  ADC_Full: 2047,
  ADC_Low2: 1450,
  ADC_Lowest: 1310,
  ADC_shutdown: 1250,
  nineVolt: {
    1: { ADC_Full: 2047, lowPwrADC: 1550, stopWateringADC: 1500, noPwrADC: 1450 },
    2: { ADC_Full: 2047, lowPwrADC: 1401, stopWateringADC: 1307, noPwrADC: 1290 },
    3: { ADC_Full: 2010, lowPwrADC: 1550, stopWateringADC: 1500, noPwrADC: 1450 },
  },
  signalThreshold: 90,
  NumberOfTimers: 11,
  mSlotCnt: 100,
  mSlotCntR8: 50,
  cSlotCnt: 100,
  cSlotCntR8: 50,
  oSlotCnt: 100,
  oSlotCntR8: 50,
  iSlotCnt: 100,
  iSlotCntR8: 50,
  tSlotCnt: 100,
  tSlotCntR8: 50,
  ySlotCnt: 100,
  ySlotCntR8: 50,
  totalSlotCnt: 500,
  gatewayCnt: 6,
  pendravelCnt: 15,
  valveOnMin: 2,
  valveOffMin: 2,
  rainPTh: 3,
  rainFTh: 3,
  rainPThI: 0.12,
  rainFThI: 0.12,
  gVerRainSkip: 30102,
  gVerMonthMode: 30116,
  gVerShareDevice: 40000,
  gVerRmtManualOff: 40420,
  gVerK4: 30200,
  gVerK4R: 40400,
  gVerKV: 40500,
  gVerR8: 60640,
  gVerLatest: 40417,
  gVerLatest4Mqtt: 50425,
  gVerLatestv2: 40417,
  cdVer: 30101,
  enableAppUpgradeGW: false,
  showRainSkip: false,
  suspendAllGap: 400,
  maxInvitee: 6,
  maxPauseDur: 240,
};
