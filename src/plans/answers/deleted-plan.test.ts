import { expect, it } from 'vitest';
import type { EndDeviceRecord } from '@/protocol/records';
import { account, deviceOf } from '@/services/account';
import { noteEndedPlan } from './deleted-plan';

const deletion = { result: 'Succeed', gMacaddr: 'G', tMacaddr: 'T' };

it.each([
  ['its plan in force is deleted', { currentMode: 'D' }, { deleteFlag: true }, { currentMode: 'N', delayMode: [] }],
  ['it is only switched off', { currentMode: 'D' }, {}, { currentMode: 'N', delayMode: ['slot'] }],
  [
    'a paused one is deleted',
    { currentMode: 'N', pausedMode: 'D', mqId: '07-x' },
    { deleteFlag: true },
    { pausedMode: '', mqId: '' },
  ],
  [
    'another mode is in force',
    { currentMode: 'T', tch: true },
    { deleteFlag: true },
    { currentMode: 'T', tch: true, delayMode: [] },
  ],
  ['the server says that it was in force', { currentMode: 'M' }, { flag: true }, { currentMode: 'N' }],
  [
    'an instant watering would return to it',
    { currentMode: 'M', prevMode: 'D' },
    { prevModeFlag: true },
    { currentMode: 'M', prevMode: 'N' },
  ],
  [
    'the deletion failed',
    { currentMode: 'D' },
    { deleteFlag: true, result: 'gOffline' },
    { currentMode: 'D', delayMode: ['slot'] },
  ],
])('a device follows the calendar no longer when %s elsewhere', (_, before, flags, after) => {
  const device = { macaddr: 'T', delayMode: ['slot'], pausedMode: '', ...before } as unknown as EndDeviceRecord;
  account.value = { nexora: [{ macaddr: 'G', pendravel: [device] }] } as never;
  noteEndedPlan({ ...deletion, ...flags }, 'D');
  expect(deviceOf('G', 'T')).toMatchObject(after);
});
