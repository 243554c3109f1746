import { isNative } from './platform';

const CANCELLED = 'OS-PLUG-BARC-0006';
const NO_CAMERA_ACCESS = 'OS-PLUG-BARC-0007';

/** Reads a QR code by the camera; undefined when the user gives up. A browser lets one type the code instead. */
export async function scanCode(prompt: string): Promise<string | undefined> {
  if (!isNative) return window.prompt(prompt) ?? undefined;

  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner');
  const options = { hint: CapacitorBarcodeScannerTypeHint.QR_CODE, scanInstructions: prompt };
  try {
    return (await CapacitorBarcodeScanner.scanBarcode(options)).ScanResult;
  } catch (error) {
    if (codeOf(error) === CANCELLED) return undefined;
    throw error;
  }
}

/** Whether a scan has failed because the user keeps the camera from the app. */
export const isCameraRefused = (error: unknown): boolean => codeOf(error) === NO_CAMERA_ACCESS;

const codeOf = (error: unknown): string | undefined => (error as { code?: string }).code;
