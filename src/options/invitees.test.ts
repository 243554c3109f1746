import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answer, texts } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import type { CheckedForm } from '@/app/input/checked-form';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { ServerEvent } from '@/protocol/events';
import type { AccountRecord, InviteeEntry, InviteStatus } from '@/protocol/records';
import { account } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { addInvitee, inviteForm, openInvitation } from './invitation';
import * as sharing from './invitees';

const [FRONT, BACK, OLD] = ['AAAA000000000001', 'AAAA000000000002', 'AAAA000000000003'] as const;
const gateway = (macaddr: string, gVer = 'A60940') => ({ macaddr, gVer, name: macaddr });
const entry = (name: string, status: InviteStatus): InviteeEntry => ({
  email: `${name}@example.com`,
  status,
  gList: FRONT,
});

const sam = () => sharing.inviteeOf('sam@example.com');
const joe = () => sharing.inviteeOf('joe@example.com');
const reply = (command: string, result = 'Succeed', errMsg = '') =>
  hear(`${command}-res` as ServerEvent, { result, errMsg });

beforeEach(() => {
  session.set('userName', 'ann');
  account.value = {
    nexora: [gateway(FRONT), gateway(OLD, 'A30000'), gateway(BACK)],
    invitee: [entry('sam', 'Accepted'), entry('joe', 'Invited')],
  } as AccountRecord;
  showDeviceList();
  openPanel('option');
});

describe('an answer that comes late', () => {
  const late = async () => {
    await answer(true);
    await vi.advanceTimersByTimeAsync(15_000);
    sharing.openInvitee(joe()!);
  };

  it('removes the invitee for whom it was asked, and leaves the panel of another open', async () => {
    void sharing.deleteInvitee(sam()!);
    await late();
    reply('changeInviteeStatus');
    expect([sam(), joe()?.status, shownPanel.value]).toEqual([undefined, 'Invited', 'editInvitee']);
    expect(texts()).toEqual([Lan.editInvitee6]);
  });

  it('changes status and gateways of that invitee alone', async () => {
    void sharing.disableInvitee(sam()!);
    await late();
    reply('changeInviteeStatus');
    popUps.splice(0);
    void sharing.editInviteeGateways(sam()!);
    (popUps[0].props.form as CheckedForm<{ ticked: string[] }>).fields.ticked = [FRONT, BACK];
    await late();
    reply('updateInviteeGlist');
    expect([sam(), joe()]).toMatchObject([
      { status: 'Disabled', gList: `${FRONT},${BACK}` },
      { status: 'Invited', gList: FRONT },
    ]);
  });
});

it('a refusal tells why and changes nothing; what nobody asked for changes nothing either', async () => {
  sharing.openInvitee(sam()!);
  void sharing.disableInvitee(sam()!);
  await answer(true);
  reply('changeInviteeStatus', 'denied', 'No access');
  expect(texts()).toEqual(['Operation failed. No access.']);
  for (const command of ['changeInviteeStatus', 'addInvitee', 'updateInviteeGlist']) reply(command);
  expect([sam()?.status, shownPanel.value, popUps.length]).toEqual(['Accepted', 'editInvitee', 1]);
});

it('whoever is deleted may still be told of faults, and the owner reads where', async () => {
  Object.assign(account.value!.nexora[2], { name: 'Orchard', email3: 'Sam@example.com' });
  void sharing.deleteInvitee(sam()!);
  await answer(true);
  reply('changeInviteeStatus');
  expect(texts()).toEqual([expect.stringContaining('sam@example.com still gets emails about faults at Orchard.')]);
});

it('a single gateway can be chosen only if it is not shared yet, as when it has replaced another one', () => {
  account.value!.nexora.splice(1);
  expect(sharing.canChooseGateways(sam()!)).toBe(false);
  account.value!.nexora[0].macaddr = BACK;
  expect(sharing.canChooseGateways(sam()!)).toBe(true);
});

it('the same gateways are not sent again, and none at all never', async () => {
  void sharing.editInviteeGateways(sam()!);
  const { fields, isRight } = popUps[0].props.form as CheckedForm<{ ticked: string[] }>;
  expect([fields.ticked, isRight()]).toEqual([[FRONT], true]);
  fields.ticked = [];
  expect(isRight()).toBe(false);
  fields.ticked = [FRONT];
  await answer(true);
  expect(sent).toEqual([]);
});

describe('an invitation', () => {
  it.each([
    ['  ', 'Ann', { newEmail: Lan.isRequired }],
    ['kim@example', '', { newEmail: Lan.invalidEmail }],
    [' SAM@example.com ', 'Ann', { newEmail: Lan.emailInUse }],
    ['kim@example.com', '   ', { owner: Lan.isRequired }],
    ['kim@example.com', 'n'.repeat(101), { owner: Lan.emailTooLong }],
    [`  ${'k'.repeat(88)}@example.com  `, ` ${'n'.repeat(100)} `, {}],
  ])('to "%s" from "%s" is judged as it is sent', (newEmail, owner, errors) => {
    const form = inviteForm();
    Object.assign(form.fields, { newEmail, owner });
    addInvitee(form);
    expect(form.errors.value).toEqual(errors);
    expect(sent).toHaveLength(Object.keys(errors).length ? 0 : 1);
  });

  it('shares what is ticked, and adds who was invited', () => {
    openInvitation();
    const form = inviteForm();
    expect(form.fields.ticked).toEqual([FRONT, BACK]);
    Object.assign(form.fields, { newEmail: ' Kim@Example.com', owner: ' Ann/Bob ', ticked: [BACK] });
    addInvitee(form);
    expect(sent[0].payload).toMatchObject({ email: 'kim@example.com', ownerName: 'Ann-Bob', gList: BACK });
    reply('addInvitee');
    expect(sharing.inviteeOf('kim@example.com')).toMatchObject({ status: 'Invited', gList: BACK });
    expect([shownPanel.value, inviteForm().fields.newEmail]).toEqual(['option', ' Kim@Example.com']);
  });

  it('finds no place once the list is full, hidden invitees included', () => {
    const hidden = ['a', 'b', 'c', 'd'].map((name) => entry(name, 'Hidden'));
    account.value!.invitee!.push(...hidden);
    openInvitation();
    expect([texts(), shownPanel.value]).toEqual([['No more than 6 persons can be invited.'], 'option']);
  });

  it('can be sent again, and is open again then', async () => {
    sam()!.status = 'Cancelled';
    sharing.openInvitee(sam()!);
    void sharing.resendInvitation(sam()!);
    await answer(true);
    reply('addInvitee');
    expect([sent[0].payload.flag, sam()?.status, shownPanel.value]).toEqual(['update', 'Invited', 'option']);
  });
});
