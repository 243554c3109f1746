import { beforeEach, describe, expect, it } from 'vitest';
import { gateway, home, LAWN, lawn, openDevicePage } from '@fixtures/garden';
import { answer } from '@fixtures/pop-ups';
import { sentCommands } from '@fixtures/socket';
import { settled, wait } from '@fixtures/time';
import { dismissAlarm } from '@/alarms/alerts/dismissal';
import { deactivateMasterValve } from '@/alarms/valves/master-valve';
import { popUps, type NoticeButton } from '@/app/screen/pop-ups';
import { changeChannel, channelScan } from '@/devices/gateway/channel-scan';
import { updateFirmware } from '@/devices/gateway/firmware-update';
import { hideDevice } from '@/devices/inventory/hiding';
import { removeDevice } from '@/devices/inventory/remove-device';
import { removeGateway } from '@/devices/inventory/remove-gateway';
import { deleteNotifications } from '@/devices/messages/notifications';
import { deleteHistory } from '@/history/waterings/removal';
import { keepHistory, type History } from '@/history/waterings/shown-history';
import { deleteInvitee, resendInvitation } from '@/options/invitees';
import { changeVolumeUnit } from '@/options/volume-unit';
import { openAdjuster } from '@/plans/adjust/adjust-duration';
import { saveAdjustment } from '@/plans/adjust/adjust-save';
import { modeActions } from '@/plans/modes/mode-actions';
import { resumeAllPlans } from '@/plans/pause/resuming';
import { copyPlan } from '@/plans/stored/copying';
import { deletePlan } from '@/plans/stored/plan-orders';
import { change } from '@/protocol/change';
import type { Command } from '@/protocol/commands';
import type { InviteeEntry, OwnerEntry } from '@/protocol/users';
import { owner } from '@/services/account';
import { session } from '@/services/session';
import { device, monthPlan, sevenDayPlan, slot } from '../cloud/records.ts';

const hedge = () => home().pendravel![1];
const sam: InviteeEntry = { email: 'sam@example.com', status: 'Invited', gList: '' };

beforeEach(() => {
  const paused = device({ macaddr: LAWN, pausedMode: 'T', timerMode: [sevenDayPlan()], monthMode: [monthPlan()] });
  openDevicePage(gateway([paused, device()], { gVer: 'B050100' }));
  keepHistory({ scope: { gatewayId: home().macaddr, deviceId: LAWN } } as History);
  channelScan.gateway = home().macaddr;
});

/** Taps a button of the question in front, and waits for commands that go out one after the other. */
async function tap(choice: 'yes' | 'no'): Promise<void> {
  await settled();
  const buttons = popUps.at(-1)!.props.buttons as NoticeButton[];
  await answer(buttons.find(({ confirm = false }) => confirm === (choice === 'yes'))!.result);
  await wait(1);
}

function changeUnitAsInvitee(): Promise<void> {
  session.set('inviteeLogin', true);
  owner.value = { name: 'Willow', status: 'Accepted' } as OwnerEntry;
  return changeVolumeUnit('G');
}

function adjustPaused(): Promise<void> {
  openAdjuster('T', lawn(), 0);
  saveAdjustment();
  return Promise.resolve();
}

function activateOnMaster(): Promise<void> {
  change(hedge(), { currentMode: 'Z', slaveV: [LAWN], monthMode: [monthPlan({ Jan: [slot(5, 0, 5)] })] });
  modeActions.Y.activate(hedge(), 0);
  return Promise.resolve();
}

const operations: [name: string, begin: () => Promise<void>, command: Command, questions?: number][] = [
  ['removing a gateway', () => removeGateway(home()), 'removeNexora'],
  ['removing a device', () => removeDevice(home(), lawn()), 'removePendravel'],
  ['hiding a device', () => hideDevice(hedge(), true), 'hideDevice'],
  ['deleting a seven-day plan', () => deletePlan('T', lawn(), 0), 'removeTimer'],
  ['deleting another plan', () => deletePlan('Y', lawn(), 0), 'deleteMonthTimer'],
  ['deleting the history', deleteHistory, 'removeWateringHistory'],
  ['deleting the notifications', deleteNotifications, 'deleteNotifications'],
  ['overwriting plans by a copy', () => copyPlan(lawn(), hedge()), 'copyPlan'],
  ['resuming all', resumeAllPlans, 'activateTimerMode'],
  ['adjusting a paused plan', adjustPaused, 'adjustSevenDayDuration'],
  ['activating a plan of a master valve', activateOnMaster, 'activateMonthMode'],
  ["changing the unit in an owner's account", changeUnitAsInvitee, 'changeVolU'],
  ['upgrading firmware', () => updateFirmware(home()), 'downloadFwFromApp', 2],
  ['changing the radio channel', () => changeChannel(15), 'setChannel'],
  ['ending a master valve', () => deactivateMasterValve(LAWN), 'deactMasterValve'],
  ['dismissing an alarm', () => dismissAlarm(lawn(), 'noWater'), 'dischargeAlarm'],
  ['inviting again', () => resendInvitation(sam), 'addInvitee'],
  ['deleting an invitee', () => deleteInvitee(sam), 'changeInviteeStatus'],
];

describe('declined, so nothing is sent', () => {
  it.each(operations)('%s', async (_, begin, command, questions = 1) => {
    async function agreeTo(count: number): Promise<void> {
      void begin();
      for (let agreed = 0; agreed < count; agreed++) await tap('yes');
    }

    for (let earlier = 0; earlier < questions; earlier++) {
      await agreeTo(earlier);
      await tap('no');
      expect([sentCommands(), popUps]).toEqual([[], []]);
    }
    // Only the user's "no" has kept the command back.
    await agreeTo(questions);
    expect(sentCommands()).toEqual([command]);
  });
});
