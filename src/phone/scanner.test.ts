import { expect, it, vi } from 'vitest';
import { scanCode } from './scanner';

const { kinds, label } = vi.hoisted(() => {
  const kinds = { QR_CODE: 0, PDF_417: 11, ALL: 17 };
  const label = [
    { format: kinds.PDF_417, ScanResult: 'a serial number' },
    { format: kinds.QR_CODE, ScanResult: 'zq:1234' },
  ];
  return { kinds, label };
});

vi.mock('./platform', () => ({ isNative: true }));
vi.mock('@capacitor/barcode-scanner', () => ({
  CapacitorBarcodeScannerTypeHint: kinds,
  CapacitorBarcodeScanner: {
    scanBarcode: async ({ hint }: { hint: number }) =>
      Promise.resolve(label.find(({ format }) => [kinds.ALL, format].includes(hint))),
  },
}));

it('reads the QR code of a label that has a bar code as well', async () => {
  expect(await scanCode({ prompt: '', cancel: '', torchOn: '', torchOff: '' })).toBe('zq:1234');
});
