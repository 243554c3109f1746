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
 * Reads a QR code by the camera; undefined when the user gives up. A code of another kind, such as PDF417, ends the scan
 * too, with an empty text: the user must learn that it is the wrong one. A browser lets one type the code instead.
 */
export async function scanCode({ prompt, cancel, torchOn, torchOff }: ScannerTexts): Promise<string | undefined> {
  if (!isNative) return window.prompt(prompt) ?? undefined;

  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint: kinds } =
    await import('@capacitor/barcode-scanner');
  try {
    const { ScanResult, format } = await CapacitorBarcodeScanner.scanBarcode({
      // The plugin looks for one kind of code, or for all.
      hint: kinds.ALL,
      scanInstructions: prompt,
      cancelButtonAccessibilityLabel: cancel,
      // It names the button by the torch's state; the words say what a tap does.
      torchButtonOnAccessibilityLabel: torchOff,
      torchButtonOffAccessibilityLabel: torchOn,
    });
    return format === kinds.QR_CODE ? ScanResult : '';
  } catch (error) {
    if (codeOf(error) === CANCELLED) return undefined;
    throw error;
  }
}

/** Whether a scan has failed because the user keeps the camera from the app. */
export const isCameraRefused = (error: unknown): boolean => codeOf(error) === NO_CAMERA_ACCESS;

const codeOf = (error: unknown): string | undefined => (error as { code?: string }).code;
