import { expect, it, vi } from 'vitest';
import { popUps } from '@/app/screen/pop-ups';
import { scanId } from './scan-id';

const camera = vi.hoisted(() => ({ read: () => undefined as string | undefined }));

vi.mock('@/phone/scanner', () => ({ scanCode: async () => Promise.resolve(camera.read()) }));

it.each([
  [() => 'zelvorante-gateway:1234-5678-9abc-def0-4d2e', '1234-5678-9ABC-DEF0-4D2E', undefined],
  [() => 'zelvorante-gateway:1234', '', 'Invalid Gateway ID'],
  [() => 'zq:1234-5678-9ABC-DEF0-4D2E', undefined, 'Invalid Gateway ID'],
  [() => undefined, undefined, 'Scan failed'],
  [() => fail('No camera'), undefined, 'Error'],
])('scanning a gateway tells where to find its code, and why there is no ID (%#)', async (read, id, complaint) => {
  camera.read = read;
  const scanned = scanId('gateway');
  expect(popUps[0].props.text).toMatch(/bottom side of the Gateway/);
  popUps[0].close();
  expect(await scanned).toBe(id);
  expect(popUps[0]?.props.title).toBe(complaint);
});

function fail(reason: string): never {
  throw new Error(reason);
}
