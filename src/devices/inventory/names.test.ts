import { beforeEach, expect, it } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree, lawn } from '@fixtures/garden';
import { answer, question, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import { buttonNames } from '@/devices/list/button-names';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { editDeviceLocation } from './device-location';
import { editDeviceName, editGatewayName } from './names';

const [LAWN, HEDGE] = ['D000000000000001', 'D000000000000002'];

beforeEach(() => keepTree(gateway([device(), device({ macaddr: HEDGE, name: 'Hedge' })])));

it('sends a name without the blanks around it, and nothing that is no new name', async () => {
  for (const typed of [undefined, 'Lawn', ' Lawn ']) {
    void editDeviceName(lawn());
    await answer(typed);
  }
  expect(question).toThrow();
  expect(sentCommands()).toEqual([]);

  void editDeviceName(lawn());
  expect(question().check('  ')).toBe(Lan.pnNameErr2);
  await answer(' Back lawn ');
  expect(lastPayload('editPendravelName')).toMatchObject({ tMacaddr: LAWN, name: 'Back lawn', device: 'pendravel' });
});

it('gives a name to the device that it was sent for, wherever that stands by then', async () => {
  void editDeviceName(lawn());
  await answer('Back lawn');
  home().pendravel!.reverse();
  hear('editPendravelName-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: LAWN });
  expect(home().pendravel!.map(({ name }) => name)).toEqual(['Hedge', 'Back lawn']);
});

it('takes names for the lists of watering devices and extenders only', () => {
  home().dWexlet = [{ macaddr: HEDGE, name: 'Box' } as never];
  for (const device of ['dWexlet', 'name', 'constructor']) {
    hear('editPendravelName-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: HEDGE, device, name: 'Taken' });
  }
  expect(home().dWexlet![0].name).toBe('Box');
});

it('shows a gateway and all of its devices, though somebody’s own program has sent names that are no text', () => {
  const nameless = (index: number) => ({ macaddr: `E00${index}`, name: null }) as never;
  const devices = Array.from({ length: 5 }, (_, index) => device(nameless(index)));
  keepTree(gateway(devices, { name: null as never, ext: [nameless(7)], dWexlet: [nameless(8)] }));
  hear('editPendravelName-res', {
    result: 'Succeed',
    gMacaddr: GATEWAY,
    tMacaddr: 'E000',
    device: 'pendravel',
    name: null,
  });
  hear('editNexoraName-res', { result: 'Succeed', gMacaddr: GATEWAY, name: 5 });
  const { name, pendravel, ext, dWexlet } = home();
  expect([name, buttonNames([...pendravel!, ...ext!, ...dWexlet!])]).toEqual(['', Array(7).fill('')]);
});

it('keeps the old name after a refusal, and offers what was typed again', async () => {
  void editGatewayName(home());
  await answer('Cottage');
  hear('editNexoraName-res', { result: 'gUpdateError', errMsg: 'Full' });
  expect([home().name, told()]).toEqual(['Home', `${Lan.add_pn_err_5}gUpdateError. Full`]);
  await answer();
  void editGatewayName(home());
  expect(question().text).toBe('Cottage');
  await answer();
  void editGatewayName(home());
  expect(question().text).toBe('Home');
});

it('takes over what other phones have changed, without a word', () => {
  const address = { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: HEDGE };
  hear('editPendravelName-res', { ...address, device: 'pendravel', name: 'Yew' });
  hear('editPendravelLocation-res', { ...address, location: 'By the gate' });
  hear('editPendravelName-res', { ...address, result: 'tNotMatch', device: 'pendravel', name: 'Box' });
  expect(deviceOf(GATEWAY, HEDGE)).toMatchObject({ name: 'Yew', location: 'By the gate' });
  expect(popUps).toEqual([]);
});

it("starts an empty place for the server's word that there is none", async () => {
  lawn().location = 'Not specified';
  void editDeviceLocation(lawn());
  expect(question().text).toBe('');
  home().status = 'Not connected';
  await answer('South');
  expect(sentCommands()).toEqual([]);
  expect(told()).toBe(Lan.gOfflineMsg);
});
