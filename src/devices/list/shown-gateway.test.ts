import { beforeEach, describe, expect, it } from 'vitest';
import { device, GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { shown } from '@/app/garden/shown';
import { resetMainState } from '@/app/screen/main-state';
import { rainThresholds, rainUnit } from '@/devices/gateway/rain-thresholds';
import type { EndDeviceRecord } from '@/protocol/records';
import { displayOne, showEd, showEndDevice, shownOnes, toggleView, viewForm } from './device-choice';
import { gatewayInAddress, refreshShownGateway, showGateway } from './shown-gateway';

const SECOND = 'AAAA000000000002';
const devices = (...ids: string[]): EndDeviceRecord[] => ids.map((macaddr) => device({ macaddr }));

beforeEach(() => {
  history.replaceState(null, '', '#/get-gateways/0');
});

describe('the gateway on screen', () => {
  it.each([
    ['#/get-gateways/1', SECOND],
    ['#/get-gateways/7', GATEWAY],
    ['#/get-gateways/x', GATEWAY],
  ])('is the one that the address %s names, or else the first', (address, macaddr) => {
    keepTree(gateway([]), gateway([], { macaddr: SECOND }));
    history.replaceState(null, '', address);
    showGateway(gatewayInAddress());
    expect(shown.gateway).toBe(macaddr);
  });

  it('stays the same when the list is reordered, and gives way to the first when it is gone', () => {
    keepTree(gateway([]), gateway([], { macaddr: SECOND, rUnit: 'inch' }));
    showGateway(SECOND);
    expect([location.hash, localStorage.getItem('nexoraIndex')]).toEqual(['#/get-gateways/1', '1']);
    expect([rainUnit.value, rainThresholds(device()).past]).toEqual(['inch', 0.12]);

    keepTree(gateway([], { macaddr: SECOND }), gateway([]));
    showGateway(SECOND);
    expect([shown.gateway, location.hash]).toEqual([SECOND, '#/get-gateways/0']);

    keepTree(gateway([]));
    showGateway(SECOND);
    expect([shown.gateway, rainUnit.value]).toEqual([GATEWAY, 'mm']);
  });
});

describe('the device behind its name button', () => {
  it.each([
    ['1', 'D2'],
    ['2', 'D1'],
    ['9', 'D1'],
    ['-1', 'D1'],
  ])('stored as position %s is %s: the first in view, if that one is hidden or gone', (position, macaddr) => {
    localStorage.setItem('showedPnIndex', position);
    keepTree(gateway([...devices('D1', 'D2'), device({ macaddr: 'D3', hide: true })]));
    showGateway();
    expect(shownOnes.value.pn?.macaddr).toBe(macaddr);
  });

  it('is remembered for each gateway, and by its ID', () => {
    keepTree(gateway(devices('D1', 'D2')), gateway(devices('D3', 'D4'), { macaddr: SECOND }));
    showGateway();
    displayOne('pn', 'D2');
    showGateway(SECOND);
    expect(shownOnes.value.pn?.macaddr).toBe('D3');
    keepTree(gateway(devices('D9', 'D2', 'D1')));
    showGateway();
    expect(shownOnes.value.pn?.macaddr).toBe('D2');
    expect(localStorage.getItem('showedPnIndex')).toBe('1');
  });
});

it('name buttons come by themselves with a second device, until the user has chosen', () => {
  keepTree(gateway(devices('D1')));
  showGateway();
  expect(viewForm.value).toBe('L');
  keepTree(gateway(devices('D1', 'D2')));
  showGateway();
  expect(viewForm.value).toBe('T');
  toggleView();
  showGateway();
  expect(viewForm.value).toBe('L');
});

it('each gateway opens on the kind of device last shown there, as long as it has any', () => {
  const ext = [{ macaddr: 'E1' } as never];
  keepTree(gateway(devices('D1'), { ext }));
  showGateway();
  expect(showEd.value).toBe('pn');
  showEndDevice('ext');
  resetMainState();
  keepTree(gateway(devices('D1'), { ext }));
  showGateway();
  expect([showEd.value, viewForm.value]).toEqual(['ext', 'T']);
  keepTree(gateway(devices('D1')));
  expect(showEd.value).toBe('pn');
});

it('a new device list on the tab of the extenders leaves the stored list form alone', () => {
  localStorage.setItem('showDevice', 'L');
  keepTree(gateway(devices('D1'), { ext: [{ macaddr: 'E1' } as never] }));
  showGateway();
  showEndDevice('ext');
  refreshShownGateway();
  expect([viewForm.value, localStorage.getItem('showDevice')]).toEqual(['T', 'L']);
});
