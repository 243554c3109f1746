import type { EndDeviceRecord } from './records.ts';

/**
 * The fields that are copied from one device to another together with the plans. Which mode is in force is not copied.
 */
export const copiedFields = [
  ...(['delayMode', 'oddEvenMode', 'timerMode', 'intervalMode', 'monthMode', 'multiInst'] as const),
  ...(['dEco', 'dEcoOn', 'dEcoOff', 'dEcoOnS', 'dEcoOffS', 'dwType'] as const),
  ...(['dAdjDur', 'dAdjPer', 'adjTy', 'doBack', 'doBackSwitch', 'wc', 'rainF', 'rainP'] as const),
  ...(['pauseDur', 'selfPauseDur', 'pdType'] as const),
  ...(['latchType', 'tf', 'tt', 'ltsp', 'safeDur', 'disOw'] as const),
  ...(['tch', 'tchth', 'tchp', 'tcl', 'tclth', 'tclp', 'tcwpf'] as const),
  ...(['tls', 'tlsth', 'tlsM', 'tlsthM', 'thisM', 'thisthM'] as const),
  ...(['spb', 'spc', 'wcd', 'cvf', 'cvl', 'pcc', 'pbc'] as const),
] satisfies (keyof EndDeviceRecord)[];
