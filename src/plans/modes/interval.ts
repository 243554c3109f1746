import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { isFollowed, isMarked, markedPlans } from '@/app/garden/interval-plans';
import type { PickedDate } from '@/app/input/date-picker';
import { addressOf, keyOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { outOfReach, ownerNotFollowed, refused } from '@/app/link/guards';
import { onceKnown, type ListedDevice } from '@/app/link/once-known';
import { userFields } from '@/app/link/user-fields';
import { accountVolumeUnit } from '@/app/values/amounts';
import { returnsByRecord } from '@/devices/live/work-ahead';
import { remember } from '@/phone/memory';
import { resumingFault } from '@/plans/checks/device-fault';
import { refusesIntervalSave, refusesIntervalStart } from '@/plans/checks/interval-refusals';
import { holdsSeveralPlans, longestInterval } from '@/plans/checks/limits';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { askForFirstDay, startDateOrToday, undated } from '@/plans/editor/interval-start';
import type { OwnFields } from '@/plans/rules/slot-lists';
import { ALL_PLANS, PAUSED_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord, IntervalPlanRecord, PreviousMode } from '@/protocol/records';
import { sendActivation } from './mode-commands';
import type { ModeTraits, SaveOrder } from './mode-traits';

/** Waters every so many days, from its start date on. A device may keep to several such plans. */
export const interval: ModeTraits = {
  panel: 'intervalEditor',
  memoryKeys: { duration: 'wateringDurationI', volume: 'IMvolExp', failSafe: 'IMfsDur' },
  ownFields: (_, stored) => (stored ? { name: stored.name, interval: stored.interval } : newFields()),
  clearedFields: newFields,
  refusesSave: refusesIntervalSave,
  refusesStart: (at, index, start = startOf(at, index)) => refusesIntervalStart(at, index, start),
  askForFirstDay,

  save(order) {
    const { at, plan } = order;
    const tempSlot = recordToSave(order);
    remember('wateringInterval', String(plan.interval));
    const saved = { ...addressOf(at), tempSlot, ...userFields(), volU: accountVolumeUnit() };
    return sendSocketCmd('saveIntervalSlot', { ...saved, ...targetOf(order) }, waitOptions(at));
  },
  activate: (at, index, { Y, X, Z } = startOf(at, index), options) =>
    sendActivation('I', at, { planIndex: at.place(index), Y, X, Z }, options),
  deactivate(at, index) {
    const isOneOfSeveral = index !== ALL_PLANS && markedPlans(at.device, index).length > 0;
    if (isOneOfSeveral) return endOneOfSeveral(at, index, false);
    const planIndex = index === ALL_PLANS ? index : at.place(index);
    return sendSocketCmd(
      'deactIntervalTimer',
      { ...addressOf(at), planIndex, ...userFields() },
      waitOptions(at, { periods: 2 }),
    );
  },
  remove(at, index) {
    const { currentMode, pausedMode, prevMode } = at.device;
    const isActive = isFollowed(at.device, index);
    const isLast = !markedPlans(at.device, index).length;
    if (currentMode === 'I' && isActive && !isLast) return endOneOfSeveral(at, index, true);
    const sendToGFlag = isActive && isLast && (currentMode === 'I' || pausedMode === 'I');
    const prevModeNew = returnsByRecord(at.device) ? returnModeWithout(prevMode, index) : '';
    const returning = { prevModeFlag: !!prevModeNew, prevModeNew };
    const order = { ...addressOf(at), planIndex: at.place(index), sendToGFlag, ...userFields(), ...returning };
    return sendSocketCmd('deleteIntervalTimer', order, waitOptions(at, { periods: 2 }));
  },
};

/** These fields put paused plans back into force. The plans keep their start dates, so zeros are sent. */
export const FROM_PAUSE = { planIndex: PAUSED_PLANS, Y: 0, X: 0, Z: 0 } as const;

/** Ends the pause of a device's interval plans: they go on as they were. */
export function resumeIntervalPlans({ macaddr }: EndDeviceRecord): void {
  void onceKnown(macaddr, (place) => {
    const at = findDevice(macaddr);
    // The pause may have ended meanwhile.
    if (at?.device.pausedMode !== 'I' || refused(outOfReach(at.gateway, at.device))) return;
    if (refusesFault(resumingFault(at)) || refused(ownerNotFollowed)) return;
    sendActivation('I', { ...at, place }, FROM_PAUSE);
  });
}

/** Stops or deletes one of several plans. The device goes on with the others, so it has to be in reach. */
function endOneOfSeveral(at: ListedDevice, index: number, delFlag: boolean): Sent | undefined {
  if (refused(outOfReach(at.gateway, at.device))) return undefined;
  const order = {
    ...keyOf(at),
    planIndex: at.place(index),
    delFlag,
    updateIntervalFlag: true,
    volU: accountVolumeUnit(),
  } as const;
  return sendSocketCmd('updateIntervalMode', order, waitOptions(at, { periods: 2 }));
}

const startOf = (at: DeviceAt, index: number): PickedDate => startDateOrToday(at, at.device.intervalMode[index]);

function newFields(): OwnFields {
  const days = Number.parseInt(localStorage.getItem('wateringInterval') ?? '');
  return { name: '', interval: days >= 1 && days <= longestInterval ? days : 2 };
}

/**
 * The plan as it is sent. Another phone may have activated or stopped it since the editor opened, so `act` comes from
 * the present record. The start date is sent only with an activation.
 */
function recordToSave({ at, plan, index }: SaveOrder): IntervalPlanRecord {
  return { ...undated(plan), act: index !== undefined && isMarked(at.device, index) };
}

/** Which plan is saved; an older gateway has one only. */
function targetOf({ at, index, wpVerFlag }: SaveOrder) {
  if (!holdsSeveralPlans(at.gateway)) return { wpVerFlag };
  if (index === undefined) return { action: 'Create' } as const;
  return { action: 'Edit', planIndex: at.place(index), wpVerFlag } as const;
}

/** "I,0,2,3" without plan 2 is "I,0,2": later plans move up. Empty where the server needs no new text. */
function returnModeWithout(mode: PreviousMode, removed: number): PreviousMode | '' {
  const [letter, ...positions] = mode.split(',');
  if (letter !== 'I' || !positions.length || (positions.length === 1 && Number(positions[0]) < removed)) return '';
  const left = positions.map(Number).filter((position) => position !== removed);
  if (!left.length) return 'N';
  return ['I', ...left.map((position) => (position > removed ? position - 1 : position))].join(',') as PreviousMode;
}
