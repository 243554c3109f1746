import { beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick, ref } from 'vue';
import { told } from '@fixtures/pop-ups';
import { PositionError } from '@/phone/location';
import type { FoundAddress } from '@/services/maps';
import { placeStep, rejectPlace, settlePlace, type PlaceStep } from './place-step';

const phone = vi.hoisted(() => ({ found: [] as unknown[], detect: () => ({}), map: true }));

vi.mock('@/services/maps', () => ({
  loadGeocoder: () => Promise.resolve(phone.map || undefined),
  findAddresses: () => Promise.resolve(phone.found),
}));
vi.mock('@/phone/location', async (original) => ({
  ...(await original<object>()),
  detectPosition: async () => Promise.resolve(phone.detect()),
}));

function address(formatted_address: string, region?: string, country?: string): FoundAddress {
  const part = (type: string, short_name?: string) => (short_name ? [{ short_name, types: [type, 'political'] }] : []);
  return {
    formatted_address,
    address_components: [...part('administrative_area_level_1', region), ...part('country', country)],
    geometry: { location: { lat: () => 48.2, lng: () => 16.4 } },
  };
}

const street = address('Feldweg 3, 8010 Graz, Austria', 'Stmk', 'AT');
const town = address('Graz, Austria', 'Stmk', 'AT');

const fail = (reason: PositionError['reason']) => () => {
  throw new PositionError(reason);
};

let step: PlaceStep;
beforeEach(() => {
  Object.assign(phone, { found: [street, town], detect: () => ({ latitude: 47.1, longitude: 15.4 }), map: true });
  step = placeStep();
});

describe('the place of a gateway', () => {
  it('is detected, shown, and only then sent, without its street', async () => {
    expect(await settlePlace(step)).toBeUndefined();
    expect(step).toMatchObject({ detected: { geoLoc: 'Graz, Austria' }, mayDetect: false });
    expect(await settlePlace(step)).toEqual({
      geoLoc: 'Graz, Austria',
      region: 'Stmk',
      country: 'AT',
      coord: [15.4, 47.1],
    });
  });

  it('keeps neither region nor country of a place that was rejected', async () => {
    await settlePlace(step);
    rejectPlace(step);
    Object.assign(step, { city: 'Nauru', state: '-', country: 'Nauru' });
    phone.found = [address('Nauru')];
    expect(await settlePlace(step)).toEqual({ geoLoc: 'Nauru', coord: [16.4, 48.2] });
  });

  it.each([
    ['gLocErr1', true, { detect: fail('unsupported') }],
    ['gLocErr2', false, { detect: fail('denied') }],
    ['gLocErr2', true, { found: [] }],
    ['gLocErr2', true, { found: [street] }],
  ])('is typed when it is not detected: %s, looking again: %s', async (typingReason, mayDetect, trouble) => {
    Object.assign(phone, trouble);
    await settlePlace(step);
    expect(step).toMatchObject({ typingReason, mayDetect, detected: undefined });
  });

  it.each([
    ['Graz, Styria, Austria', 'styria', 'Graz, Styria, Austria'],
    ['Feldweg 3, Graz, Styria, Austria', 'Stmk', 'Styria, Austria'],
    ['Graz, Austria', 'Styria', 'Graz, Austria'],
    ['Austria', 'Styria', 'Austria'],
  ])('typed and found as "%s" with state "%s" is sent as "%s"', async (found, state, geoLoc) => {
    Object.assign(step, { typingReason: 'gLocErr3', city: 'Graz', state, country: 'Austria' });
    phone.found = [address(found, 'Stmk', 'AT')];
    expect(await settlePlace(step)).toMatchObject({ geoLoc, region: 'Stmk' });
  });

  it('typed but not found, or not whole, keeps what was typed', async () => {
    Object.assign(step, { typingReason: 'gLocErr3', city: 'Graz', state: ' ', country: 'Austria' });
    expect(await settlePlace(step)).toBeUndefined();
    expect(step.typingReason).toBe('gLocErr3');
    Object.assign(step, { state: 'Nowhere' });
    phone.found = [];
    expect(await settlePlace(step)).toBeUndefined();
    expect(step).toMatchObject({ typingReason: 'gLocErr4', city: 'Graz', state: 'Nowhere' });
  });

  it('is looked for anew when the ID of the gateway is edited', async () => {
    const id = ref('1234-5678-9ABC-DEF0-4D2E');
    step = placeStep(() => id.value);
    await settlePlace(step);
    id.value = '1234-5678-9ABC-DEF0-4D2';
    await nextTick();
    expect(step).toMatchObject({ mayDetect: true, detected: undefined });
  });

  it('is not looked for without a map service', async () => {
    phone.map = false;
    await settlePlace(step);
    expect(told()).toContain('/signup');
    expect(step).toMatchObject({ mayDetect: true, typingReason: undefined });
  });
});
