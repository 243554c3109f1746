import { atDevice, isAbsent, type Echoes } from './echoes.ts';
import type { Audience, DeviceAddress, DeviceReply, InfoReply, Reply } from './messages.ts';
import type { AdvFlowSettings, AlarmSwitch, FlowCheckOption, RaisedAlarm } from './records.ts';
import type { VolumeUnit } from './users.ts';

export interface AlarmCommands {
  activateAcc: AlarmingDevice & { t: number; status: boolean } & Audience;
  changeSubAlarm: AlarmingDevice & Audience & SubAlarm;
  changePn5Of: { userId: string };
  dischargeAlarm: AlarmingDevice & { alarm: RaisedAlarm } & Audience & { tType: number; adv: boolean };
  dischargePipeCheckAlarm: DeviceAddress & { alarm: 'pbFlag' | 'pcFlag' } & Audience & { tType: number };
  updatePipeCheckStatus: DeviceAddress & PipeCheckSwitch & Audience;
  editPipeCheckThrd: DeviceAddress & PipeCheckThreshold & Audience;
  editAdvFlow: DeviceAddress & { value: AdvFlowSettings } & Audience & { volU: VolumeUnit };
}

export interface AlarmReplies {
  /** The device has still to set up its sensor; `accFnStatus` tells when it has. */
  'activateAcc-res': Reply;
  'changeSubAlarm-res': Reply & { gId: string; tId: string } & SubAlarm;
  'changePn5Of-res': InfoReply;
  'dischargeAlarm-res': InfoReply & { gId: string; tId: string; alarm: RaisedAlarm };
  'dischargePipeCheckAlarm-res': DeviceReply & { alarm: 'pbFlag' | 'pcFlag' };
  'updatePipeCheckStatus-res': DeviceReply & PipeCheckSwitch;
  'editPipeCheckThrd-res': DeviceReply & PipeCheckThreshold;
  'editAdvFlow-res': DeviceReply & { value: AdvFlowSettings };
}

export const alarmEchoes: Echoes<AlarmCommands> = {
  activateAcc: { gateway: 'gId', device: 'tId', neverFilled: ['gId', 'tId'] },
  changeSubAlarm: { gateway: 'gId', device: 'tId', names: 'alarm', values: 'flag' },
  changePn5Of: {},
  dischargeAlarm: { gateway: 'gId', device: 'tId', names: 'alarm' },
  dischargePipeCheckAlarm: { ...atDevice, names: 'alarm' },
  updatePipeCheckStatus: { ...atDevice, names: 'flag', values: 'action' },
  editPipeCheckThrd: { ...atDevice, names: 'flag', values: ['thrd', 'max', 'pDelay'] },
  editAdvFlow: {
    ...atDevice,
    values: 'value',
    hasOtherValues: ({ value }, sent) => !!value && lacksRule(value, sent.value),
  },
};

/** The answer contains the rules as they are stored: a rule that is missing there was not stored. */
const lacksRule = (told: AdvFlowSettings, asked: AdvFlowSettings): boolean =>
  Object.entries(asked).some(([name, value]) => !!value && isAbsent(told[name as keyof AdvFlowSettings]));

/** The gateway by both of its IDs: `gId` is its `macaddr`. */
interface AlarmingDevice {
  _id: string;
  gId: string;
  tId: string;
}

interface SubAlarm {
  alarm: 'valveBrokenAF' | 'noWaterAF';
  flag: boolean;
}

interface PipeCheckSwitch {
  flag: Extract<AlarmSwitch, 'pbFlagAF' | 'pcFlagAF'> | FlowCheckOption;
  action: boolean;
}

interface PipeCheckThreshold {
  flag: 'pbThrd' | 'pcThrd';
  /** mL/min. */
  thrd: number;
  /** Measurements before an alarm. */
  max: number;
  /** Milliseconds before the check starts. */
  pDelay: number;
}
