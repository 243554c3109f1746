import type { PopUpPage } from '@/app/page-names';
import { openPopUp, popUps } from '@/app/pop-ups';

/** Opens a form with settings of a device. It stays open, with all that was typed, until the server has taken them. */
export const openForm = (page: PopUpPage, device: string, more: Record<string, unknown> = {}): void =>
  void openPopUp(page, { device, ...more });

export const closeForm = (page: PopUpPage, device: string): void =>
  popUps.filter(({ page: open, props }) => open === page && props.device === device).forEach(({ close }) => close());
