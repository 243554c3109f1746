/*
 * Runs the HTTP answers and the phones' link on a real server and talks to both with `fetch` and a
 * Socket.IO client. Phones sign in by HTTP first and take the token into their handshake. The
 * server and the list of sockets are shared by all tests, while each test that needs accounts
 * creates a world of its own.
 */
import { createServer, get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import io from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addInvitee, addOwner, PASSWORD, share } from '../accounts.ts';
import { gateway } from '../records.ts';
import { createWorld, endWorlds, type Owner } from '../world.ts';
import { answerHttp } from './https.ts';
import { openLink } from './link.ts';
import { phonesOf, toAll } from './phones.ts';

/**
 * Where the plugin would pass a request on, this just ends the response, so that an unknown path
 * doesn't hang.
 */
const server = createServer((request, response) => void answerHttp(request, response, () => response.end()));
let origin = '';
const sockets: SocketIOClient.Socket[] = [];

beforeAll(async () => {
  openLink(server);
  // Port 0 lets the system choose a free one, so the origin is known only after listening has
  // begun.
  await new Promise<void>((listening) => server.listen(0, listening));
  origin = `http://localhost:${(server.address() as AddressInfo).port}`;
});

afterAll(() => {
  // The clients close first; otherwise their open connections would hold up the server's close,
  // and they would try to reconnect.
  sockets.forEach((socket) => socket.close());
  server.close();
  endWorlds();
});

test('a phone signs in and gets the tree, by HTTPS and on the link', async () => {
  const ada = addOwner(createWorld({ sOffset: -60 }), { username: 'ada', nexora: [gateway({ rawOffset: 7200 })] });
  const wrong = await post('/auth/signin', { username: 'ada', password: 'guess' });
  expect([wrong.status, await wrong.json()]).toEqual([401, { message: 'Invalid password' }]);

  const token = await signIn('ada');
  const list = await fetch(`${origin}/get-gateways`, { headers: { Authorization: `Bearer ${token}` } });
  const { device, GTimeStamps, dT, serverUTCOffset } = await list.json();
  expect(device.nexora).toHaveLength(1);
  // The gateway's 7200 seconds are two hours and the server's -60 counts as one hour ahead, which
  // leaves one hour, or 3,600,000 ms.
  expect(GTimeStamps[0] - dT).toBe(3_600_000);
  expect(serverUTCOffset).toBe(-60);

  const phone = connect({ token, inviteeLog: 'false', ownerId: ada._id });
  expect(await heard(phone, 'serverUTCOffset')).toEqual({ sOffset: -60 });
  phone.emit('getAllDevices');
  expect(await heard(phone, 'getAllDevices-res')).toMatchObject({ device: { username: 'ada' } });
});

// The second query holds a valid token in second place. The server reads the values by position,
// so it takes 'false' for the token and finds no session.
test.each([
  ['an unknown token', (token: string) => ({ token: `${token}0`, inviteeLog: 'false', ownerId: '' })],
  ['a token in the wrong place', (token: string) => ({ inviteeLog: 'false', token, ownerId: '' })],
])('%s is refused in the words of the 2.x client', async (_, query) => {
  addOwner(createWorld(), { username: 'ben' });
  const phone = connect(query(await signIn('ben')));
  expect(await heard(phone, 'error')).toMatchObject({ type: 'UnauthorizedError', code: 'invalid_token' });
});

test.each([
  ['a client of the 2.x generation', 3, 101],
  ['a newer one', 4, 400],
])('%s asks by protocol %i, and is answered with %i', async (_, EIO, status) => {
  const headers = {
    Connection: 'Upgrade',
    Upgrade: 'websocket',
    'Sec-WebSocket-Version': 13,
    'Sec-WebSocket-Key': 'AAAAAAAAAAAAAAAAAAAAAA==',
  };
  // A bare request instead of the client library, so that the test can choose the protocol and see
  // the status of the handshake.
  const request = get(`${origin}/socket.io/?EIO=${EIO}&transport=websocket`, { headers });
  // Node reports an accepted upgrade and an ordinary response by different events, and either may
  // come.
  const answer = await new Promise<IncomingMessage>((resolve) =>
    request.on('upgrade', resolve).on('response', resolve),
  );
  // An upgraded connection would stay open after the test.
  answer.socket.destroy();
  expect(answer.statusCode).toBe(status);
});

test('news of an account reaches each of its phones once, and nobody else', async () => {
  const world = createWorld();
  const cleo = addOwner(world, { username: 'cleo', nexora: [gateway(), gateway()] });
  const dora = addOwner(world, { username: 'dora' });
  const guest = addInvitee(world, { email: 'guest@example.com' });
  // The guest gets the first of two gateways, so news of the second must not reach them.
  share(cleo, guest, 'Accepted', [cleo.nexora[0]]);
  const guestToken = await signIn('guest@example.com', '/auth/invitee-signin');
  // All must begin to listen as soon as they connect, for the server greets them at once.
  const phones = [
    await handshakeOf(cleo),
    await handshakeOf(cleo),
    { token: guestToken, inviteeLog: 'true', ownerId: cleo._id },
    await handshakeOf(dora),
  ].map(connect);
  const news = phones.map((phone) => {
    const names: string[] = [];
    phone.on('editNexoraName-res', ({ name }: { name: string }) => names.push(name));
    return names;
  });
  // The server adds a phone to its list before it sends this greeting, so after it `phonesOf`
  // finds them all.
  await Promise.all(phones.map((phone) => heard(phone, 'serverUTCOffset')));

  const [asker] = phonesOf(cleo);
  for (const { macaddr } of cleo.nexora) {
    toAll({ ...asker, phone: asker }, 'editNexoraName-res', { result: 'Succeed', gMacaddr: macaddr, name: macaddr });
  }
  // Waits for the phone that should hear nothing, too; without this, its empty list might just
  // mean that a message was still on its way.
  await Promise.all([...phonesOf(cleo), ...phonesOf(guest), ...phonesOf(dora)].map((phone) => phone.arrived()));

  const all = cleo.nexora.map(({ macaddr }) => macaddr);
  // Both of cleo's phones hear of both gateways, the guest of the shared one, and dora of none.
  expect(news).toEqual([all, all, [all[0]], []]);
});

test('nobody waits for a phone that has left while a message was on its way', async () => {
  const eve = addOwner(createWorld(), { username: 'eve' });
  await heard(connect(await handshakeOf(eve)), 'serverUTCOffset');
  const [phone] = phonesOf(eve);
  // Ten million characters, so that the message is still under way when the link is cut. There is
  // nothing to expect: if `arrived` never settled, the test would time out.
  phone.send('news', 'x'.repeat(10_000_000));
  phone.cut();
  await phone.arrived();
});

const post = (path: string, body: object) =>
  fetch(origin + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });

/**
 * Sends the name as both username and email, so that owners and invitees can use the same helper.
 */
async function signIn(name: string, path = '/auth/signin'): Promise<string> {
  const response = await post(path, { username: name, email: name, password: PASSWORD });
  return ((await response.json()) as { token: string }).token;
}

/**
 * The order of the fields matters, since the server takes the token from the first place and the
 * owner from the third.
 */
const handshakeOf = async (owner: Owner) => ({
  token: await signIn(owner.username),
  inviteeLog: 'false',
  ownerId: owner._id,
});

function connect(query: object): SocketIOClient.Socket {
  // Without `forceNew` the client could reuse one connection for several phones of the same
  // origin.
  const socket = io(origin, { forceNew: true, transports: ['websocket'], query });
  sockets.push(socket);
  return socket;
}

/**
 * Has to be called before the event arrives, as an earlier message isn't kept. It resolves with
 * the first one.
 */
const heard = (phone: SocketIOClient.Socket, event: string): Promise<unknown> =>
  new Promise((resolve) => phone.once(event, resolve));
