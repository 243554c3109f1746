import { afterEach, describe, expect, it } from 'vitest';
import { MONDAY_AT_5 } from '@fixtures/cloud-garden';
import { overWire } from '@fixtures/over-wire';
import { texts, titles } from '@fixtures/pop-ups';
import { renewLink } from '@fixtures/socket';
import { setTime, wait } from '@fixtures/time';
import { selectDevice } from '@/app/garden/shown';
import { awaitedPayloads } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { overlayText } from '@/app/screen/overlay';
import { shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { Command, Commands } from '@/protocol/commands';
import { DeviceType } from '@/protocol/device-types';
import type { Told } from '@/protocol/place';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { addOwner } from '../../cloud/accounts.ts';
import { device, extender, gateway, outlets } from '../../cloud/records.ts';
import { createWorld, endWorlds, type Owner } from '../../cloud/world.ts';
import { openLine, type Message } from './line.ts';

/** The records that rows speak of: the cloud's while a row prepares, the app's while it acts. */
export interface Garden {
  home: GatewayRecord;
  orchard: GatewayRecord;
  /** Two tap timers and the first outlet of a valve controller, at home. */
  lawn: EndDeviceRecord;
  roses: EndDeviceRecord;
  valve: EndDeviceRecord;
}

type Change<C extends Command> = (own: Commands[C], garden: Garden) => Partial<Told<Commands[C]>>;

/** A command that changes a record. */
export interface Row<C extends Command> {
  command: C;
  /** Tells rows of one command apart. */
  case?: string;
  prepare?: (garden: Garden) => unknown;
  /** What the user does on the lawn's page, or the list; `answer` answers the pop-ups that it opens. */
  act: (garden: Garden) => unknown;
  /**
   * What another phone's command has different: in `other` it is about another thing, in `otherValues` about the same
   * one. Both are missing where only the sender gets an answer.
   */
  other?: Change<C>;
  otherValues?: Change<C>;
  /** Whether the user is told of a success. */
  tells?: boolean;
  /** Seconds from the command to its last answer. */
  takes?: number;
  /** Fields without which the command's answers mean something else. */
  needs?: string[];
  /** Fields that the app's record and the cloud's need not agree on. */
  ignores?: string[];
}

export const row = <C extends Command>(one: Row<C>) => one as unknown as Row<Command>;

/** Tests each command with all that may become of its answer. The app's record must end equal to the cloud's. */
export function answerTable(rows: Row<Command>[]): void {
  describe.each(rows.map((one) => [[one.command, one.case].join(' ').trim(), one] as const))('%s', (_, one) => {
    it('takes its own answer, whatever the server adds', async () => {
      const { line, expectSuccess } = await send(one);
      await line.deliver(one.takes, ([event, fields]) => [event, withServersKeys(fields) as Message[1]]);
      expectSuccess();
    });

    it('fills in what its own answer leaves out', async () => {
      const { line, sent, expectSuccess } = await send(one);
      await line.deliver(one.takes, (message) => withoutEcho(message, sent, one.needs));
      expectSuccess();
    });

    it('tells a refusal at once, whatever values it carries', async () => {
      const { line } = await send(one);
      const [screen, awaited] = [onScreen(), awaitedPayloads(one.command).length];
      line.reachCloud();
      const answers = line.toApp.splice(0).filter(([event]) => event.endsWith('-res'));
      line.toApp.push(refusal(answers[0]));
      await line.deliver();
      expect(onScreen()).toEqual([...screen, ['notice', expect.any(String)]]);
      expect([titles().includes(Lan.successTile), awaitedPayloads(one.command).length]).toEqual([false, awaited - 1]);
    });

    if (one.other) {
      it("goes on waiting when another phone's answer about another thing comes", async () => {
        const { line, lostTo } = await send(one);
        const screen = onScreen();
        await lostTo(one.other!);
        await line.deliver(4);
        expect([onScreen(), overlayText.value !== undefined]).toEqual([screen, true]);
      });
    }

    if (one.otherValues) {
      it('waits three seconds after an answer with other values, and then says just that', async () => {
        const { line, lostTo } = await send(one);
        const screen = onScreen();
        await lostTo(one.otherValues!);
        expect([onScreen(), overlayText.value !== undefined]).toEqual([screen, true]);
        await line.deliver(3);
        expect([onScreen(), overlayText.value]).toEqual([[...screen, ['notice', Lan.note]], undefined]);
        await line.deliver(30);
        expect([texts().filter(Boolean), renewLink.mock.calls]).toEqual([[words.otherValues], []]);
      });
    }

    it('takes a late answer after a reload', async () => {
      const { line, expectSuccess } = await send(one);
      line.reachCloud();
      for (let seconds = 0; seconds < 90 && !titles().includes(Lan.errorTitle); seconds++) await wait(1);
      const late = line.toApp.splice(0);
      fetchTree();
      await line.deliver();
      line.toApp.push(...late);
      await line.deliver(one.takes);
      expectSuccess();
    });
  });
}

const closers: (() => void)[] = [];

afterEach(() => {
  closers.splice(0).forEach((close) => close());
  endWorlds();
});

/** A new garden, in which the user has just sent the row's command. */
export async function send({ command, prepare, act, tells = false, takes, ignores = [] }: Row<Command>) {
  setTime(MONDAY_AT_5);
  const world = Object.assign(createWorld(), { sleepTime: 1000 });
  const owner = addOwner(world, { username: 'ada', nexora: newGateways() });
  prepare?.(gardenOf(owner.nexora));
  const line = openLine(world, owner);
  closers.push(line.close);
  const before = comparable(owner, ignores);
  const garden = gardenOf(gateways.value);
  selectDevice(garden.lawn, garden.home);
  await act(garden);
  await wait(0);
  const sent = line.toCloud.findLast((message) => message.command === command)?.payload;
  expect(sent, `${command} was not sent; on screen: ${JSON.stringify(popUps.at(-1)?.props)}`).toBeDefined();

  function expectEqualRecords(): void {
    expect(comparable(owner, ignores), 'the cloud has changed nothing').not.toEqual(before);
    expect(comparable(account.value!, ignores)).toEqual(comparable(owner, ignores));
  }

  function expectSuccess(): void {
    expectEqualRecords();
    expect(titles()).not.toContain(Lan.errorTitle);
    expect(titles().filter((title) => title === Lan.successTile)).toHaveLength(tells ? 1 : 0);
    expect(overlayText.value).toBeUndefined();
  }

  /** The command gets lost, and another phone's is answered in its place. */
  async function lostTo(change: Change<Command>): Promise<void> {
    line.toCloud.pop();
    line.fromOtherPhone([command, { ...sent, ...(change(sent as never, garden) as object) }]);
    await line.deliver(takes);
    expectEqualRecords();
  }

  return { line, sent: sent!, garden, lostTo, expectEqualRecords, expectSuccess };
}

function newGateways(): GatewayRecord[] {
  const valves = outlets(['Valve', 'Second valve'], { tType: DeviceType.valveController2N32, fms: 'on' });
  const pendravel = [device({ name: 'Lawn' }), device({ name: 'Roses' }), ...valves];
  return [
    gateway({ name: 'Home', pendravel, ext: [extender()] }),
    gateway({ name: 'Orchard', pendravel: [device({ name: 'Apples' })] }),
    gateway({ name: 'Allotment' }),
  ];
}

function gardenOf([home, orchard]: GatewayRecord[]): Garden {
  const [lawn, roses, valve] = home.pendravel!;
  return { home, orchard, lawn, roses, valve };
}

const onScreen = () => [shownPanel.value, ...popUps.map(({ page, props }) => [page, props.title])];

/** What reports keep up to date, what only one side needs, and the server's own keys. */
const unrelated = ['status', 'signal', 'battery', 'topo', 'onStamp', '__v'];

/** A field that is off, empty or missing says the same. */
function comparable(record: Partial<Owner>, ignores: string[]): unknown {
  const isBlank = (value: unknown) => !value || (Array.isArray(value) && !value.length);
  const isLeftOut = (name: string, value: unknown) =>
    Number.isNaN(Number(name)) && (isBlank(value) || [...unrelated, ...ignores].includes(name));
  return JSON.parse(JSON.stringify(record, (name, value: unknown) => (isLeftOut(name, value) ? undefined : value)));
}

/** A database gives every record that it stores a key of its own. */
function withServersKeys(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withServersKeys);
  if (!value || typeof value !== 'object') return value;
  const fields = Object.entries(value).map(([name, inner]) => [name, withServersKeys(inner)]);
  return { ...Object.fromEntries(fields), __v: 0 };
}

/** A refusal with wrong values in all fields but those that name the gateway and the device. */
function refusal([event, fields]: Message): Message {
  const isKept = (name: string) => /^(userId|[gt]Id|[gt]Mac[aA]ddr)$|[gtGT][iI]ndex$/.test(name);
  const stored = Object.entries(fields).map(([name, value]) => [name, isKept(name) ? value : unlike(value)]);
  return [event, { ...(Object.fromEntries(stored) as Message[1]), result: 'dbError' }];
}

function unlike(value: unknown): unknown {
  if (typeof value === 'boolean') return !value;
  if (!value || typeof value !== 'object') return typeof value === 'number' ? value + 1 : `${value as string}?`;
  if (Array.isArray(value)) return value.map(unlike);
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, unlike(inner)]));
}

/** An answer without its addresses, and without all that only repeats the command. */
function withoutEcho([event, fields]: Message, sent: Message[1], needs: string[] = []): Message {
  if (!event.endsWith('-res') || event === 'getAllDevices-res') return [event, fields];
  const repeats = (name: string) =>
    ['gMacaddr', 'tMacaddr'].includes(name) || JSON.stringify(fields[name]) === JSON.stringify(sent[name]);
  const kept = Object.entries(overWire(fields)).filter(([name]) => needs.includes(name) || !repeats(name));
  return [event, Object.fromEntries(kept)];
}
