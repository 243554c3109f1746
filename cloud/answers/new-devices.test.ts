import { afterEach, expect, it } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { newInBox } from '../demo/labels.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

const digits = (what: keyof typeof newInBox) => newInBox[what].replaceAll('-', '');

/** What a phone sends to add a device to the garden's gateway. */
const order = (gMacaddr: string, tMacaddr: string) => ({
  gMacaddr,
  tMacaddr,
  username: 'ada',
  appVerCode: 1,
  userId: '',
  lan: 'en',
  requestSync: false,
  ownerUsername: '',
});

it('knows a device by its ID, files it once, and hears of it when it connects', () => {
  const { at, send, wait, heard, othersHeard } = testGarden();
  const { macaddr } = at.gateway;
  const twin = digits('twin tap timer');
  for (const id of [twin, twin, digits('gateway'), `${twin.slice(0, 19)}0`]) send('addPendravel', order(macaddr, id));
  expect(heard('result', 't')).toEqual([
    '0 addPendravel-res Succeed 27',
    '0 addPendravel-res Existing',
    '0 addPendravel-res gatewayID',
    '0 addPendravel-res InvalidID',
  ]);
  expect(othersHeard('result')).toEqual(['0 addPendravel-res Succeed']);
  expect(at.gateway.pendravel!.slice(1).map(({ name }) => name)).toEqual(['Pendravel_1', 'Pendravel_2']);
  wait(15);
  expect(at.gateway.pendravel!.every(({ status }) => status === 'Connected')).toBe(true);
});

it('takes only gateways for gateways', () => {
  const { send, heard } = testGarden();
  const place = { geoLoc: 'Graz', coord: [15, 47] as [number, number], rUnit: 'mm' as const, ownerId: '' };
  for (const what of ['extender', 'tap timer', 'gateway', 'gateway'] as const) {
    send('addNexora', { macaddr: digits(what), rawOffset: null, ...place });
  }
  expect(heard('result')).toEqual(
    ['extID', 'pendravelID', 'Succeed', 'gUserExistError'].map((word) => `0 addNexora-res ${word}`),
  );
});
