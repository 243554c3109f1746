import { popUps, type PopUpPage } from './pop-ups';

/** A form with settings of a device. It stays open, with all that was typed, until the server has taken them. */
export interface DeviceFormProps {
  /** The device's ID. */
  device: string;
  close: () => void;
}

/** Closes the form of this gateway or device only: when an answer comes late, another one's may be open. */
export const closeForm = (page: PopUpPage, about: string): void =>
  popUps.filter((popUp) => popUp.page === page && popUp.about === about).forEach(({ close }) => close());

/** Closes all pop-ups but notices. */
export const closeForms = (): void => popUps.filter(({ page }) => page !== 'notice').forEach(({ close }) => close());
