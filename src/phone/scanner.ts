import { isNative } from './platform';

const CANCELLED = 'OS-PLUG-BARC-0006';
const NO_CAMERA_ACCESS = 'OS-PLUG-BARC-0007';

/** What the scanner shows, and the spoken names of its buttons. */
interface ScannerTexts {
  prompt: string;
  cancel: string;
  torchOn: string;
  torchOff: string;
}

/**
 * Reads a QR code with the camera, and ignores the bar codes around it. Undefined if the user gives up. In a browser
 * the code is typed instead.
 */
export async function scanCode({ prompt, cancel, torchOn, torchOff }: ScannerTexts): Promise<string | undefined> {
  if (!isNative) return window.prompt(prompt) ?? undefined;

  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner');
  try {
    const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
      hint: CapacitorBarcodeScannerTypeHint.QR_CODE,
      scanInstructions: prompt,
      cancelButtonAccessibilityLabel: cancel,
      // The scanner names the button by the state of the torch, but our texts say what a tap does.
      torchButtonOnAccessibilityLabel: torchOff,
      torchButtonOffAccessibilityLabel: torchOn,
    });
    return ScanResult;
  } catch (error) {
    if (codeOf(error) === CANCELLED) return undefined;
    throw error;
  }
}

/** Whether a scan has failed because the user doesn't let the app use the camera. */
export const isCameraRefused = (error: unknown): boolean => codeOf(error) === NO_CAMERA_ACCESS;

const codeOf = (error: unknown): string | undefined => (error as { code?: string }).code;
