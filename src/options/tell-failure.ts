import { errorPopUp, type PopUp } from '@/app/screen/pop-ups';
import { Lan } from '@/services/authentication';

/** Says that something failed, and why if the server told. */
export const tellFailure = (text: string, reason?: string): PopUp =>
  errorPopUp(Lan.errorTitle, reason ? `${text.trimEnd()} ${reason}.` : text);
