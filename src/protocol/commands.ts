import { accountEchoes, type AccountCommands } from './account-messages.ts';
import { alarmEchoes, type AlarmCommands } from './alarm-messages.ts';
import { deviceEchoes, type DeviceCommands } from './device-messages.ts';
import type { Echoes } from './echoes.ts';
import type { ServerEvent } from './events.ts';
import { gatewayEchoes, type GatewayCommands } from './gateway-messages.ts';
import { planEchoes, type PlanCommands } from './plan-messages.ts';
import { wateringEchoes, type WateringCommands } from './watering-messages.ts';

/** Everything that the app sends on the link, by name, with its payload. */
export interface Commands
  extends AccountCommands, AlarmCommands, DeviceCommands, GatewayCommands, PlanCommands, WateringCommands {}

export type Command = keyof Commands;

/** How each command's own answer is told apart from the answers to other phones. */
export const echoes: Echoes<Commands> = {
  ...accountEchoes,
  ...alarmEchoes,
  ...deviceEchoes,
  ...gatewayEchoes,
  ...planEchoes,
  ...wateringEchoes,
};

/**
 * The events that may answer a command, if that is not just the one named like the command + "-res". A command for
 * which no such event exists must stand here.
 */
export const answers = {
  addNexora: ['addNexora-res', 'inputLocalTime'],
  nexoraLocalTime: ['nexoraLocalTime-res', 'inputLocalTime2'],
  editNexoraLocation: ['editNexoraLocation-res', 'inputLocalTime3'],
  deactTimer: ['deleteActivatedTimer-res'],
  deactCalendarTimer: ['deleteCalendarTimer-res'],
  deactOddEvenTimer: ['deleteOddEvenTimer-res'],
  deactIntervalTimer: ['deleteIntervalTimer-res'],
  deactMonthTimer: ['deleteMonthTimer-res'],
  updateIntervalMode: ['activateIntervalMode-res'],
  adjustSevenDayDuration: ['adjustSevenDayDuration-res', 'activateTimerMode-res'],
  adjustCalendarDuration: ['adjustCalendarDuration-res', 'activateDelayMode-res'],
  adjustOddEvenDuration: ['adjustOddEvenDuration-res', 'activateOddEvenMode-res'],
  adjustIntervalDuration: ['adjustIntervalDuration-res', 'activateIntervalMode-res'],
  adjustMonthDuration: ['adjustMonthDuration-res', 'activateMonthMode-res'],
  pausePlan: ['reqWorkModeSync-res', 'pausePlan-res'],
  activateMultiInstant: ['activateManualMode-res', 'activateMultiInstant-res'],
  getWeatherDataWK: ['getWeatherData-res'],
  editRsSetting: ['editRainfallTH-res', 'editPendravelWc-res', 'editRsSetting-res'],
  activateAcc: ['activateAcc-res', 'accFnStatus'],
  downloadFwFromApp: ['downloadFwFromApp-res', 'updateFirmwareFailed', 'updateFirmwareSucceed'],
  deletePlayerId: [],
  resetManualMode: [],
  updateImgFileList: [],
} as const satisfies AnswerTable;

type AnswerTable = { [C in Command]?: readonly ServerEvent[] } & {
  [C in Command as `${C}-res` extends ServerEvent ? never : C]: readonly ServerEvent[];
};

/**
 * Commands whose success brings several answers: after the event that stands here another one is awaited, unless it
 * says `running: false`.
 */
export const interimAnswers: Readonly<Partial<Record<Command, ServerEvent>>> = {
  adjustSevenDayDuration: 'adjustSevenDayDuration-res',
  adjustCalendarDuration: 'adjustCalendarDuration-res',
  adjustOddEvenDuration: 'adjustOddEvenDuration-res',
  adjustIntervalDuration: 'adjustIntervalDuration-res',
  adjustMonthDuration: 'adjustMonthDuration-res',
  editRsSetting: 'editRainfallTH-res',
  activateAcc: 'activateAcc-res',
  downloadFwFromApp: 'downloadFwFromApp-res',
  pendravelPERTest: 'pendravelPERTest-res',
};

/** The events that may answer a command. */
export type AnswersOf<C extends Command> = C extends keyof typeof answers
  ? (typeof answers)[C][number]
  : Extract<ServerEvent, `${C}-res`>;

/** The commands that an event may answer. */
export type Answered<E extends ServerEvent> = {
  [C in Command]: E extends AnswersOf<C> ? C : never;
}[Command];
