import { beforeEach, describe, expect, it, vi } from 'vitest';
import { device as deviceWith, GATEWAY, gateway as gatewayWith, home, keepTree, lawn, LAWN } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { changeCutOffWindow, changeShutOffWindow } from '@/alarms/alerts/detection-windows';
import { selectDevice } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { parameter } from '@/devices/details/device-parameters';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { account } from '@/services/account';
import { Lan } from '@/services/texts';
import { advancedFlowDraft, openAdvancedFlow, saveAdvancedFlow } from './advanced-flow';
import { calibrateFlowMeter, calibrationMinutes } from './calibration';
import { changeFlowMeter, editFlowCorrection } from './flow-meter';
import { changeFlowOption, flowOption } from './flow-options';
import { openFlowThreshold, saveFlowThreshold, thresholdDraft } from './flow-threshold';

/** The page of a device is open. */
function open(device: Partial<EndDeviceRecord> = {}, gateway: Partial<GatewayRecord> = {}): void {
  const devices = [deviceWith({ tVer: 'P061035', ...device }), deviceWith({ macaddr: 'D000000000000002' })];
  keepTree(gatewayWith(devices, { _id: 'g1', ...gateway }));
  selectDevice(lawn());
  showDeviceList();
  openPanel('device');
}

beforeEach(() => {
  open();
});

describe('the threshold of a flow rate', () => {
  const save = (rate: number | null) => {
    openFlowThreshold(lawn(), 'pbThrd');
    thresholdDraft.rate = rate;
    saveFlowThreshold();
  };

  it.each([
    ['L', 500, 500_000],
    ['L', 500.01, `${Lan.pCheckErr1}500.`],
    ['L', 0.1, 100],
    ['L', 0.09, `${Lan.pCheckErr2}0.1.`],
    ['G', 0.02, 76],
    ['G', 132.5, `${Lan.pCheckErr1}132.`],
    ['G', 0, Lan.isRequired],
    ['G', null, Lan.isRequired],
  ] as const)('in %s: %s becomes %s', (volU, rate, result) => {
    account.value!.volU = volU;
    save(rate);
    expect(typeof result === 'number' ? sent[0].payload.thrd : thresholdDraft.error).toBe(result);
  });

  it('stays to the millilitre in any unit, unless it is typed anew', () => {
    account.value!.volU = 'G';
    openFlowThreshold(lawn(), 'pbThrd');
    expect(thresholdDraft).toMatchObject({ rate: 9.25, max: 3, pDelay: 60_000 });
    saveFlowThreshold();
    expect([sent, shownPanel.value]).toEqual([[], 'device']);

    openFlowThreshold(lawn(), 'pbThrd');
    thresholdDraft.max = 1;
    // Another phone changes the unit of the account meanwhile: the number on the page keeps its meaning.
    hear('changeVolU-res', { result: 'Succeed', volU: 'L' });
    saveFlowThreshold();
    expect(sent[0].payload).toMatchObject({ flag: 'pbThrd', thrd: 35_000, max: 1, pDelay: 60_000 });
  });

  it('counts once the server has it; until then the page stays', () => {
    save(20);
    hear('editPipeCheckThrd-res', { result: 'busy' });
    expect([shownPanel.value, thresholdDraft.rate, lawn().pbThrd]).toEqual(['flowThreshold', 20, undefined]);
    saveFlowThreshold();
    hear('editPipeCheckThrd-res', { result: 'Succeed' });
    expect([shownPanel.value, lawn().pbThrd, lawn().pbm]).toEqual(['device', 20_000, 3]);
  });
});

it.each(['refused', 'lost'])('an option of the flow check goes back when it is %s', (how) => {
  changeFlowOption(home(), lawn(), 'cvf', true);
  expect(flowOption(lawn(), 'cvf')).toBe(true);
  if (how === 'lost') vi.advanceTimersByTime(10_000);
  else hear('updatePipeCheckStatus-res', { result: 'busy' });
  expect(flowOption(lawn(), 'cvf')).toBe(false);
  hear('updatePipeCheckStatus-res', { ...address, result: 'Succeed', flag: 'name' as never, action: true });
  expect(lawn().name).toBe('Lawn');
});

const address = { gMacaddr: GATEWAY, tMacaddr: LAWN };

it('the window of a failed shut-off belongs to the device where it can, else to its gateway', () => {
  changeShutOffWindow(home(), lawn(), 5);
  changeCutOffWindow(home(), lawn(), 60);
  open({ tType: 10 });
  changeShutOffWindow(home(), lawn(), 5);
  expect(sent).toMatchObject([
    { command: 'editPnp', payload: { field: 'vaBrk', value: 5 } },
    { command: 'editPnp', payload: { field: 'nWThrd', value: 60 } },
    { command: 'editGwSetting', payload: { gId: 'g1', item: 'vaBrk', value: 5 } },
  ]);
});

it('the window of a cut-off follows another client, if that succeeds', () => {
  hear('editNWThrd-res', { ...address, result: 'Succeed', nWThrd: 120 });
  hear('editNWThrd-res', { ...address, result: 'tUpdateError', nWThrd: 60 });
  expect([home().pendravel!.map(({ nWThrd }) => nWThrd), texts()]).toEqual([[120, undefined], []]);
});

describe('the flow meter', () => {
  it.each([
    [{ gVer: 'S060829' }, {}, 1, Lan.calibr2],
    [{ gVer: 'S060942' }, { tType: 16 }, 5, Lan.twoInFm2],
    [{}, { status: 'Not connected' }, 1, Lan.tOfflineMsg],
  ] as const)('is not changed on %o, %o', (gateway, device, model, text) => {
    open(device, gateway);
    changeFlowMeter(home(), lawn(), model);
    expect([texts(), sent]).toEqual([[text], []]);
  });

  it('is the new one once the server says so', () => {
    changeFlowMeter(home(), lawn(), 1);
    expect([parameter(lawn(), 'fmt'), lawn().fmt]).toEqual([1, undefined]);
    hear('editPnp-res', { result: 'Succeed' });
    changeFlowMeter(home(), lawn(), 1);
    expect([lawn().fmt, sent.length]).toEqual([1, 1]);
  });

  it.each([
    ['0,095', undefined, 0.1],
    ['0.094', `${Lan.editSafeDurErr2}0.1.`, undefined],
    ['10.005', `${Lan.editSafeDurErr3}10.`, undefined],
    ['0', Lan.editSafeDurErr1, undefined],
    ['1', undefined, undefined],
  ])('corrected by %s', async (typed, problem, fmc) => {
    void editFlowCorrection(lawn());
    const { question } = popUps[0].props as { question: { check: (text: string) => string | undefined } };
    expect(question.check(typed)).toBe(problem);
    popUps[0].close(problem ? undefined : typed);
    await settled();
    expect(sent[0]?.payload.fmc).toBe(fmc);
  });

  it('takes the factor that the server has put in force', async () => {
    void editFlowCorrection(lawn());
    popUps[0].close('1.2');
    await settled();
    hear('editFmc-res', { ...address, result: 'Succeed', fmc: 1.25 });
    vi.advanceTimersByTime(10_000);
    expect([lawn().fmc, texts()]).toEqual([1.25, []]);
  });

  it.each<[string, Partial<EndDeviceRecord>, string]>([
    ['it is out of reach', { status: 'Not connected' }, Lan.calibr8],
    ['its battery is low', { battery: 1 }, Lan.replaceBtty],
    ['it waits for its turn', { currentMode: 'M', manualMode: [{ action: true, duration: 5 }] }, Lan.stopW],
  ])('is not calibrated if %s, also after the question', async (_, fields, text) => {
    const told = () => JSON.stringify(texts());
    void calibrateFlowMeter(home(), lawn());
    Object.assign(lawn(), fields);
    popUps[0].close(4);
    await settled();
    expect([sent, told()]).toEqual([[], expect.stringContaining(text)]);
    popUps.length = 0;
    void calibrateFlowMeter(home(), lawn());
    expect(told()).toContain(text);
  });

  it('is calibrated, and tells every phone how it went', async () => {
    void calibrateFlowMeter(home(), lawn());
    popUps[0].close(4);
    await settled();
    expect([sent[0].payload, calibrationMinutes(lawn())]).toMatchObject([
      { gId: 'g1', tId: LAWN, duration: 5 },
      undefined,
    ]);
    hear('activateManualMode-res', { ...address, result: 'Succeed' });
    hear('calibrateFlowMeter-res', { result: 'Succeed' });
    expect([calibrationMinutes(lawn()), lawn().manualMode[0]]).toMatchObject([5, { action: true, duration: 5 }]);

    for (const code of [0, 1, 2]) hear('fmCalResult', { gId: GATEWAY, tId: LAWN, code });
    hear('fmCalResult', { gId: GATEWAY, tId: 'unknown', code: 0 });
    expect([calibrationMinutes(lawn()), texts()]).toEqual([undefined, [Lan.calibr6, Lan.calibr7a, Lan.calibr7b]]);
  });
});

describe('advanced flow monitoring', () => {
  const save = (fields: typeof advancedFlowDraft, tsd?: 'P') => {
    open({}, { tsd });
    openAdvancedFlow(lawn());
    Object.assign(advancedFlowDraft, fields);
    saveAdvancedFlow();
  };

  it.each([
    [{ sdp: true }, Lan.adv1],
    [{ sdo: true, sdm: 0, sds: 10 }, `${Lan.adv4}15${Lan.adv5}`],
    [{ ade: true, adm: 1440 }, Lan.adv2],
    [{ adp2: true, adm2: 1, ads2: 60 }, Lan.adv3],
    [{ svp: true, sva: 0.5 }, `${Lan.volErr5}1${Lan.volErr7}`],
    [{ ave2: true, ava2: null }, Lan.volErr1],
    [{ ave2: true, adp: true }, Lan.adv1],
  ])('refuses %o', (fields, text) => {
    save(fields);
    expect([texts(), sent, shownPanel.value]).toEqual([[text], [], 'advancedFlow']);
  });

  it('sends all rules, the volumes with one decimal, and takes over what the server has', () => {
    save({ sdp: true, sdm: null, sds: 10, sva: 2.25, svo: true, ava: 0 }, 'P');
    const value = { sdm: 0, sds: 10, sdp: true, sva: 2.3, svo: true, ava: 0 };
    expect(sent[0].payload).toMatchObject({ ...address, value, volU: 'L' });
    hear('editAdvFlow-res', { result: 'busy', errMsg: 'Later' });
    expect([texts(), shownPanel.value]).toEqual([[`${Lan.msgFail1}busy. Later)`], 'advancedFlow']);
    saveAdvancedFlow();
    hear('editAdvFlow-res', { result: 'Succeed' });
    expect([lawn(), shownPanel.value]).toMatchObject([value, 'device']);
  });

  it('has nothing to send while all is as it was', () => {
    save({ sdp: false, sdm: null });
    expect([sent, shownPanel.value]).toEqual([[], 'device']);
    save({ bam: true });
    expect(sent).toHaveLength(1);
  });
});
