import type { AdvFlowSettings, FlowAlarms, RaisedAlarm } from './records.ts';

/** Every alarm that a device can raise, in the order of a card's banners; each is also the name of its field. */
export const alarmNames = [
  'fallFlag',
  'valveBroken',
  'noWater',
  'pbFlag',
  'pcFlag',
  'sdf',
  'adf',
  'adf2',
  'svf',
  'avf',
  'avf2',
] as const;

/** A name that comes from the other side counts only if it is one of these. */
export const isAlarm = (name: string): name is RaisedAlarm => (alarmNames as readonly string[]).includes(name);

/** The switches of a device that `updatePipeCheckStatus` sets. */
export const flowOptions: readonly string[] = [
  ...(['pbFlagAF', 'pcFlagAF', 'cvf', 'cvl', 'spb', 'spc', 'wcd', 'pbc', 'pcc'] as const),
] satisfies (keyof FlowAlarms)[];

/** All fields of advanced flow monitoring, in the order in which they travel. */
export const ruleFields: readonly (keyof AdvFlowSettings)[] = [
  ...(['sdm', 'sds', 'sdp', 'sde', 'sdo'] as const),
  ...(['adm', 'ads', 'adp', 'ade', 'ado', 'adm2', 'ads2', 'adp2', 'ade2', 'ado2'] as const),
  ...(['sva', 'svp', 'sve', 'svo', 'ava', 'avp', 'ave', 'avo', 'ava2', 'avp2', 'ave2', 'avo2'] as const),
  'bam',
];
