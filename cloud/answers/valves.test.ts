import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { device, sevenDayPlan } from '../records.ts';
import { startWatering } from '../simulation/watering.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

/** The second device is the master valve of the first, and may become that of the third. */
function gardenWithMaster() {
  const garden = testGarden({ fms: 'off' });
  const { gateway, device: lawn } = garden.at;
  const [main, beds] = [device({ fms: 'off', timerMode: [sevenDayPlan()] }), device()];
  gateway.pendravel!.push(main, beds);
  const key = { gId: gateway._id, tId: main.macaddr };
  const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0, susFlag: false, doBackSwitch: true } as const;
  const serve = ({ macaddr }: typeof lawn) =>
    garden.send('activateMVMode', { ...key, slaveV: [macaddr], opGap: 5, clGap: -5 });
  return {
    ...garden,
    main,
    lawn,
    beds,
    serve,
    water: (minutes: number) =>
      garden.send('activateManualMode', { ...key, ...eco, action: minutes > 0, duration: minutes, wType: 'd' }),
    keepToPlan: () => garden.send('activateTimerMode', { ...key, timerIndex: 0, volU: 'L' }),
    turnOff: ({ macaddr }: typeof lawn) =>
      garden.send('rmtManualOff', { gId: gateway.macaddr, tId: macaddr, userId: '' }),
    ends: () =>
      garden.heard('tId').flatMap((line) => (line.endsWith(`wateringOff ${main.macaddr}`) ? parseInt(line) : [])),
  };
}

type Garden = ReturnType<typeof gardenWithMaster>;

test.each<[what: string, act: (garden: Garden) => void, end: number]>([
  ['it is turned off itself', ({ turnOff, main }) => turnOff(main), 75],
  ['it gets other zone valves, which are closed', ({ serve, beds }) => serve(beds), 60],
  ['its zone valve closes, which it was given anew', ({ serve, turnOff, lawn }) => [serve(lawn), turnOff(lawn)], 75],
  [
    'its zone valve closes, and it has got a plan',
    ({ keepToPlan, turnOff, lawn }) => [keepToPlan(), turnOff(lawn)],
    75,
  ],
])('an open master valve closes when %s', (_, act, end) => {
  const garden = gardenWithMaster();
  garden.serve(garden.lawn);
  startWatering(garden.at, [{ seconds: 3600 }], 'plan');
  garden.wait(60);
  act(garden);
  garden.wait(600);
  expect(garden.ends()).toEqual([end]);
});

test('a new master valve stops its instant watering, and serves its zone valves again after later ones', () => {
  const { serve, lawn, main, water, wait, ends, othersHeard } = gardenWithMaster();
  water(10);
  wait(60);
  serve(lawn);
  wait(40);
  expect(ends()).toEqual([75]);
  water(1);
  wait(100);
  water(0);
  wait(100);
  expect(othersHeard().filter((line) => line.includes('MVMode'))).toEqual([
    '60 activateMVMode-res',
    '175 activateMVMode-res',
    '215 activateMVMode-res',
  ]);
  expect(main).toMatchObject({ currentMode: 'Z', slaveV: [lawn.macaddr] });
});
