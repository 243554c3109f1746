import { describe, expect, it } from 'vitest';
import { device, gateway } from '@fixtures/garden';
import { idView } from '@/app/garden/device-id';
import { adminLogin, firstMacByte, gatewayMac, gatewayOptions } from './gateway-details';

describe('a gateway', () => {
  it('shows its ID in groups and the address that follows from it', () => {
    expect(idView('7C3E90A15BD24F68')).toBe('7C3E-90A1-5BD2-4F68-xxxx');
    expect(idView('7C3E90A15BD24F68_2')).toBe('7C3E-90A1-5BD2-4F68_2-xxxx');
    expect(gatewayMac('7C3E90A15BD24F68')).toBe('5A-D2-90-A1-7C-3E');
    expect(['FF', '03', '10', '00', '3a', 'zz'].map(firstMacByte)).toEqual(['FE', '02', '12', '02', '3A', '02']);
  });

  it.each([
    ['G060829_C050100', { hasLightSwitch: false, canScanChannels: true }],
    ['G060830_C050100', { hasLightSwitch: true, switchesAllLights: false, canUpdateItself: false }],
    ['G060850_C050101', { switchesAllLights: true, canUpdateItself: true }],
    ['G040235_C050101', { canScanChannels: false }],
    ['G060850_C030100', { canScanChannels: false }],
  ])('with firmware %s offers what that can do', (gVer, options) => {
    expect(gatewayOptions(gateway([], { gVer }))).toMatchObject(options);
  });

  it('has a history of volumes only with devices that can measure', () => {
    expect(gatewayOptions(gateway([device({ tType: 0 }), device({ tType: 9 })])).measuresWater).toBe(false);
    expect(gatewayOptions(gateway([device({ tType: 9 }), device({ tType: 8 })])).measuresWater).toBe(true);
  });

  it('tells its admin login in plain text, however often that is shown', () => {
    const thrice = (text: string) => encodeURIComponent(encodeURIComponent(encodeURIComponent(text)));
    const record = gateway([], { adm: thrice('Müller'), admPw: thrice('100%25 sun') });
    const stored = { ...record };
    expect([adminLogin(record), adminLogin(record)]).toEqual(Array(2).fill({ name: 'Müller', password: '100%25 sun' }));
    expect(record).toEqual(stored);
    expect(adminLogin(gateway([], { adm: 'half%', admPw: '50%2525' }))).toEqual({ name: 'half%', password: '50%2525' });
  });
});
