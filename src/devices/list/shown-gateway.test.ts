import { beforeEach, describe, expect, it } from 'vitest';
import { device, GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { shown } from '@/app/garden/shown';
import { resetMainState } from '@/app/screen/main-state';
import { rainThresholds, rainUnit } from '@/devices/gateway/rain-thresholds';
import type { EndDeviceRecord } from '@/protocol/records';
import { chooseKind, chooseOne, shownByKind, shownKind, toggleView, viewForm } from './device-choice';
import { gatewayInAddress, goToGateway, refreshShownGateway } from './shown-gateway';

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
    goToGateway(gatewayInAddress());
    expect(shown.gateway).toBe(macaddr);
  });

  it('stays the same when the list is reordered, and gives way to the first when it is gone', () => {
    keepTree(gateway([]), gateway([], { macaddr: SECOND, rUnit: 'inch' }));
    goToGateway(SECOND);
    expect([location.hash, localStorage.getItem('nexoraIndex')]).toEqual(['#/get-gateways/1', '1']);
    expect([rainUnit.value, rainThresholds(device()).past]).toEqual(['inch', 0.12]);

    keepTree(gateway([], { macaddr: SECOND }), gateway([]));
    goToGateway(SECOND);
    expect([shown.gateway, location.hash]).toEqual([SECOND, '#/get-gateways/0']);

    keepTree(gateway([]));
    goToGateway(SECOND);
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
    goToGateway();
    expect(shownByKind.value.pn?.macaddr).toBe(macaddr);
  });

  it('is remembered for each gateway, and by its ID', () => {
    keepTree(gateway(devices('D1', 'D2')), gateway(devices('D3', 'D4'), { macaddr: SECOND }));
    goToGateway();
    chooseOne('pn', 'D2');
    goToGateway(SECOND);
    expect(shownByKind.value.pn?.macaddr).toBe('D3');
    keepTree(gateway(devices('D9', 'D2', 'D1')));
    goToGateway();
    expect(shownByKind.value.pn?.macaddr).toBe('D2');
    expect(localStorage.getItem('showedPnIndex')).toBe('1');
  });
});

it('name buttons come by themselves with a second device, until the user has chosen', () => {
  keepTree(gateway(devices('D1')));
  goToGateway();
  expect(viewForm.value).toBe('L');
  keepTree(gateway(devices('D1', 'D2')));
  goToGateway();
  expect(viewForm.value).toBe('T');
  toggleView();
  goToGateway();
  expect(viewForm.value).toBe('L');
});

it('each gateway opens on the kind of device last shown there, as long as it has any', () => {
  const ext = [{ macaddr: 'E1' } as never];
  keepTree(gateway(devices('D1'), { ext }));
  goToGateway();
  expect(shownKind.value).toBe('pn');
  chooseKind('ext');
  resetMainState();
  keepTree(gateway(devices('D1'), { ext }));
  goToGateway();
  expect([shownKind.value, viewForm.value]).toEqual(['ext', 'T']);
  keepTree(gateway(devices('D1')));
  expect(shownKind.value).toBe('pn');
});

it('a new device list on the tab of the extenders leaves the stored list form alone', () => {
  localStorage.setItem('showDevice', 'L');
  keepTree(gateway(devices('D1'), { ext: [{ macaddr: 'E1' } as never] }));
  goToGateway();
  chooseKind('ext');
  refreshShownGateway();
  expect([viewForm.value, localStorage.getItem('showDevice')]).toEqual(['T', 'L']);
});
