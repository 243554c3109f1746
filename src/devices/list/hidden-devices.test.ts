import { beforeEach, describe, expect, it } from 'vitest';
import { device, GATEWAY, gateway, home, keepTree } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { settled } from '@fixtures/time';
import { resetMainState } from '@/app/screen/main-state';
import { openPanel, showDeviceList } from '@/app/screen/panels';
import { chooseOne, shownByKind, toggleView } from './device-choice';
import { devicesInView } from './hidden-devices';
import { goToGateway } from './shown-gateway';
import { jumpToDevice } from './watering-now';

const SECOND = 'AAAA000000000002';
const runs = { onDuration: 3, total: 5 };
const idle = { onDuration: 0, total: 0 };
const waits = { currentMode: 'M', manualMode: [{ action: true, duration: 5 }] };

const pump = () => home().pendravel![0];
const inView = () => devicesInView.value.map(({ name }) => name).join();
const card = () => shownByKind.value.pn?.name;

async function setPump(fields: object): Promise<void> {
  Object.assign(pump(), fields);
  await settled();
}

beforeEach(async () => {
  const names = ['Pump', 'Lawn', 'Roses'];
  const devices = names.map((name) => device({ name, macaddr: name, hide: name === 'Pump' }));
  keepTree(gateway(devices), gateway([device({ name: 'Shed', macaddr: 'Shed' })], { macaddr: SECOND }));
  showDeviceList();
  goToGateway();
  await settled();
});

it.each([
  ['waters', runs, true],
  ['waits for its turn in a batch', waits, true],
  ['was lost before its turn', { ...waits, status: 'Not connected' }, false],
  ['has a plan in force', { currentMode: 'T' }, true],
  ['has a paused plan', { pausedMode: 'I' }, true],
  ['has raised an alarm', { valveBroken: true }, true],
  ['has nothing to do', {}, false],
])('a hidden device that %s stands last among those in view, or not at all', async (_, fields, isBack) => {
  await setPump(fields);
  expect([inView(), card()]).toEqual([isBack ? 'Lawn,Roses,Pump' : 'Lawn,Roses', 'Lawn']);
});

it('an alarm that nobody can dismiss, as its gateway is offline, brings no hidden device back', async () => {
  home().status = 'Not connected';
  await setPump({ valveBroken: true });
  expect(inView()).toBe('Lawn,Roses');
});

describe('only the user puts another card on screen', () => {
  it('when a hidden device begins to water that was on screen before it was hidden', async () => {
    pump().hide = false;
    chooseOne('pn', 'Pump');
    hear('hideDevice-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: 'Pump', field: 'hide', value: true });
    await settled();
    expect([inView(), card()]).toEqual(['Lawn,Roses', 'Lawn']);
    await setPump(runs);
    expect(card()).toBe('Lawn');
  });

  it('when the watering of a hidden device ends, also behind its page, or after a reload', async () => {
    await setPump(runs);
    chooseOne('pn', 'Pump');
    resetMainState();
    showDeviceList();
    goToGateway(GATEWAY);
    await settled();
    openPanel('device');
    await setPump(idle);
    showDeviceList();
    await settled();
    expect([inView(), card()]).toEqual(['Lawn,Roses,Pump', 'Pump']);
    chooseOne('pn', 'Roses');
    expect([inView(), card()]).toEqual(['Lawn,Roses', 'Roses']);
  });

  it('when all devices are hidden and water, and the first is done', async () => {
    home().pendravel!.forEach((one) => Object.assign(one, runs, { hide: true }));
    await settled();
    Object.assign(home().pendravel![1], idle);
    await settled();
    expect(card()).toBe('Lawn');
  });
});

it('in the list of all cards, that of a hidden device stays until the user has been elsewhere', async () => {
  toggleView();
  await setPump(runs);
  await setPump(idle);
  expect(inView()).toBe('Lawn,Roses,Pump');
  openPanel('option');
  await settled();
  expect(inView()).toBe('Lawn,Roses');
});

it('"Devices Currently Watering" leads to a hidden device of another gateway', async () => {
  await setPump(runs);
  goToGateway(SECOND);
  await settled();
  jumpToDevice(home(), pump());
  await settled();
  expect(card()).toBe('Pump');
});
