import { abilities } from '@/app/garden/capabilities';
import { idInCode, type IdKind } from '@/app/garden/device-id';
import { errorPopUp, notice } from '@/app/screen/pop-ups';
import { isCameraRefused, scanCode } from '@/phone/scanner';
import { Lan, words } from '@/services/texts';

/**
 * Tells the user where to find the QR code, and scans the ID in it. Without an ID he is told why: `undefined` leaves
 * the field as it is, an empty text empties it.
 */
export async function scanId(kind: IdKind): Promise<string | undefined> {
  const texts = kind === 'gateway' ? gatewayTexts() : deviceTexts();
  await notice({ title: texts.title, text: texts.where, tone: 'plain', buttons: [{ text: Lan.okText }] }).closed;
  try {
    const { torchOn, torchOff } = words;
    const code = await scanCode({ prompt: Lan.barText, cancel: Lan.cancel, torchOn, torchOff });
    if (code === undefined) {
      errorPopUp(Lan.scanFail, Lan.scanFailMsg);
      return undefined;
    }
    const id = idInCode(code, kind);
    if (!id) errorPopUp(texts.invalid, texts.hint);
    return id;
  } catch (error) {
    if (abilities.cameraRefusal && isCameraRefused(error)) errorPopUp(Lan.scanFail, texts.noCamera);
    else errorPopUp(Lan.errorTitle, Lan.scanFailMsg2 + reasonOf(error) + Lan.scanFailMsg3);
    return undefined;
  }
}

const gatewayTexts = () => ({
  title: Lan.scanGTitle,
  where: Lan.scanGPerm,
  invalid: Lan.invalidGId,
  hint: Lan.invalidGIdMsg,
  noCamera: Lan.scanFailMsg4,
});

const deviceTexts = () => ({
  title: Lan.scanTTitle,
  where: Lan.scanTPerm,
  invalid: Lan.invalidTId,
  hint: Lan.invalidTIdMsg,
  noCamera: Lan.scanFailMsg6,
});

const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
