/*
 * Checks which devices a gateway's firmware can serve, and what the device page shows once a
 * device has been let in. The first group feeds version pairs to `firmwareObstacle`, then runs the
 * openers, which pass through `chooseDevice` before they touch `devicePage` or the panel. The
 * second group reads `devicePage`, a state that the tests share, after an opener or a toggle has
 * changed it. Each test starts from the device list, so an opened page shows up as a change of
 * panel.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { selectedDevice, shown } from '@/app/garden/shown';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import {
  chooseDevice,
  devicePage,
  openDeviceInfo,
  openManualButton,
  openMasterValveSection,
  openWorkModes,
  toggleSection,
} from './details';
import { firmwareObstacle } from './firmware-check';

beforeEach(() => showDeviceList());

describe('firmware', () => {
  const refused = (text: string) => ({ text, refuses: true });
  const warned = (text: string) => ({ text, refuses: false });

  // Rows sit on both sides of a limit: type 5 is refused at A030199 and passes at A030200. For
  // type 16 the gateway comes first: G060849 refuses, while at G060850 a device with V410600 only
  // warns. For type 28 the limit depends on the device as well: P060999 passes at G060900, but
  // P061000 is refused up to G060929.
  it.each<[string, Partial<EndDeviceRecord>, unknown]>([
    ['A030199', { tType: 5 }, refused('gvood')],
    ['A030200', { tType: 5 }, undefined],
    ['G060639', { tType: 2 }, refused('gvoodR8')],
    ['A040399', { tType: 10 }, refused('gvoodS')],
    ['A040499', { tType: 8 }, refused('gvoodV')],
    ['G060849', { tType: 16, latchType: 2, tVer: 'V410700' }, refused('gverErr2b')],
    ['G060850', { tType: 16, latchType: 2, tVer: 'V410600' }, warned('tVerErr2')],
    ['G060850', { tType: 16, latchType: 2, tVer: 'V410700' }, undefined],
    ['G060914', { tType: 17, latchType: 2, tVer: 'V410900' }, refused('gverErr3b')],
    ['G060915', { tType: 17, latchType: 2, tVer: 'V410800' }, warned('tVerErr3')],
    ['G060899', { tType: 29 }, refused('gverErr3b')],
    ['G060929', { tType: 28, tVer: 'P061000' }, refused('gverErr3b')],
    ['G060900', { tType: 28, tVer: 'P060999' }, undefined],
    ['G060930', { tType: 28, tVer: 'P061000' }, undefined],
    ['A000001', { tType: 0 }, undefined],
  ])('%s with %o', (gVer, fields, obstacle) => {
    expect(firmwareObstacle(gateway([], { gVer }), device(fields))).toEqual(obstacle);
  });

  // The three openers and the direct call of `chooseDevice` each raise one pop-up before they give
  // up, hence four equal texts. The refusal returns before `selectDevice` and `openPanel`, so the
  // selection stays empty and the list stays in front.
  it('that refuses a device keeps its page closed, and every editor behind it', () => {
    const [lawn, timer] = [device(), device({ macaddr: 'D2', tType: 29 })];
    keepTree(gateway([lawn, timer], { gVer: 'G060899' }));
    for (const open of [openWorkModes, openDeviceInfo, openManualButton]) open(timer);
    expect(chooseDevice(timer)).toBe(false);
    expect([shownPanel.value, shown.device]).toEqual(['deviceList', '']);
    expect(texts()).toEqual(Array(4).fill(Lan.gverErr3b));
  });

  it('that only warns lets the page open behind the warning', () => {
    const valve = device({ tType: 16, latchType: 2, tVer: 'V410600' });
    keepTree(gateway([valve], { gVer: 'G060945' }));
    openWorkModes(valve);
    expect([shownPanel.value, selectedDevice.value?.macaddr]).toEqual(['device', valve.macaddr]);
    expect(popUps).toHaveLength(1);
  });
});

describe('the page of a device', () => {
  const lawn = device({ currentMode: 'T' });
  beforeEach(() => keepTree(gateway([lawn])));

  // The mode T maps to `timerMode`, which opens where an opener names no section of its own. A
  // named section is both opened and scrolled to. The details tab is opened first, so an opener
  // that left the tab alone would fail.
  it.each([
    [openWorkModes, { tab: 'workMode', openedSection: 'timerMode', scrollTo: undefined }],
    [openDeviceInfo, { tab: 'deviceInfo', openedSection: 'timerMode', scrollTo: undefined }],
    [openManualButton, { tab: 'workMode', openedSection: 'humanMode', scrollTo: 'humanMode' }],
    [openMasterValveSection, { tab: 'workMode', openedSection: 'masterValve', scrollTo: 'masterValve' }],
  ])('opens where %o leads', (open, view) => {
    openDeviceInfo(lawn);
    open(lawn);
    expect(devicePage).toEqual(view);
  });

  // The page starts with `timerMode` open, which gives way to `copyPlan` without being closed
  // first; the second toggle finds `copyPlan` open and leaves none.
  it('has one section open at a time, or none', () => {
    openWorkModes(lawn);
    toggleSection('copyPlan');
    expect(devicePage.openedSection).toBe('copyPlan');
    toggleSection('copyPlan');
    expect(devicePage.openedSection).toBeUndefined();
  });
});
