import { isNative } from './platform';

const CANCELLED = 'OS-PLUG-BARC-0006';

/** Reads a QR code by the camera; undefined when the user gives up. A browser lets one type the code instead. */
export async function scanCode(prompt: string): Promise<string | undefined> {
  if (!isNative) return window.prompt(prompt) ?? undefined;

  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner');
  const options = { hint: CapacitorBarcodeScannerTypeHint.QR_CODE, scanInstructions: prompt };
  try {
    return (await CapacitorBarcodeScanner.scanBarcode(options)).ScanResult;
  } catch (error) {
    if ((error as { code?: string }).code === CANCELLED) return undefined;
    throw error;
  }
}
