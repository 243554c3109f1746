import { expect, it, vi } from 'vitest';
import { scanCode } from './scanner';

const { kinds, label } = vi.hoisted(() => ({ kinds: { QR_CODE: 0, PDF_417: 11, ALL: 17 }, label: { format: 0 } }));

vi.mock('./platform', () => ({ isNative: true }));
vi.mock('@capacitor/barcode-scanner', () => ({
  CapacitorBarcodeScannerTypeHint: kinds,
  CapacitorBarcodeScanner: {
    scanBarcode: ({ hint }: { hint: number }) =>
      [kinds.ALL, label.format].includes(hint)
        ? Promise.resolve({ ScanResult: 'zq:1234', ...label })
        : Promise.reject(new Error('Nothing was seen')),
  },
}));

it.each([
  ['QR_CODE', 'zq:1234'],
  ['PDF_417', ''],
] as const)('a label in %s ends the scan with the text "%s"', async (kind, text) => {
  label.format = kinds[kind];
  expect(await scanCode({ prompt: '', cancel: '', torchOn: '', torchOff: '' })).toBe(text);
});
