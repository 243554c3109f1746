import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { selectedDevice, shown } from '@/app/garden/shown';
import { showDevice, showDeviceList } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import {
  getPendravelDetails,
  pendravelUI,
  showMasterValveTab,
  showPendravelDetailsView,
  showPendravelDetailsView2,
  showSafeDur,
  toggleWorkMode,
} from './details';
import { firmwareObstacle } from './firmware-check';

beforeEach(() => showDeviceList());

describe('firmware', () => {
  const refused = (text: string) => ({ text, refuses: true });
  const warned = (text: string) => ({ text, refuses: false });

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

  it('that refuses a device keeps its page closed, and every editor behind it', () => {
    const [lawn, timer] = [device(), device({ macaddr: 'D2', tType: 29 })];
    keepTree(gateway([lawn, timer], { gVer: 'G060899' }));
    for (const open of [showPendravelDetailsView, showPendravelDetailsView2, showSafeDur]) open(timer);
    expect(getPendravelDetails(timer)).toBe(false);
    expect([showDevice.value, shown.device]).toEqual(['all', '']);
    expect(texts()).toEqual(Array(4).fill(Lan.gverErr3b));
  });

  it('that only warns lets the page open behind the warning', () => {
    const valve = device({ tType: 16, latchType: 2, tVer: 'V410600' });
    keepTree(gateway([valve], { gVer: 'G060945' }));
    showPendravelDetailsView(valve);
    expect([showDevice.value, selectedDevice.value?.macaddr]).toEqual(['pendravel', valve.macaddr]);
    expect(popUps).toHaveLength(1);
  });
});

describe('the page of a device', () => {
  const lawn = device({ currentMode: 'T' });
  beforeEach(() => keepTree(gateway([lawn])));

  it.each([
    [showPendravelDetailsView, { tab: 'workMode', openedMode: 'timerMode', scrollTo: undefined }],
    [showPendravelDetailsView2, { tab: 'deviceInfo', openedMode: 'timerMode', scrollTo: undefined }],
    [showSafeDur, { tab: 'workMode', openedMode: 'humanMode', scrollTo: 'humanMode' }],
    [showMasterValveTab, { tab: 'workMode', openedMode: 'masterValve', scrollTo: 'masterValve' }],
  ])('opens where %o leads', (open, view) => {
    showPendravelDetailsView2(lawn);
    open(lawn);
    expect(pendravelUI).toEqual(view);
  });

  it('has one section open at a time, or none', () => {
    showPendravelDetailsView(lawn);
    toggleWorkMode('copyPlan');
    expect(pendravelUI.openedMode).toBe('copyPlan');
    toggleWorkMode('copyPlan');
    expect(pendravelUI.openedMode).toBeUndefined();
  });
});
