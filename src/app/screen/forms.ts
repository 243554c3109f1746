import { popUps, type PopUpPage } from './pop-ups';

/** A form with settings of a device. It stays open, with all that was typed, until the server has taken them. */
export interface DeviceFormProps {
  device: string;
  close: () => void;
}

/** Closes the form of that gateway or device: a late answer may find another one's. */
export const closeForm = (page: PopUpPage, about: string): void =>
  popUps.filter((popUp) => popUp.page === page && popUp.about === about).forEach(({ close }) => close());

/** Closes whatever asks for input, with the pickers above it; notices stay. */
export const closeForms = (): void => popUps.filter(({ page }) => page !== 'notice').forEach(({ close }) => close());
