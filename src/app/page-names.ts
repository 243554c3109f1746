/** Everything that opens over the screen, by name; `templates/pages.ts` gives each its component. */
export type PopUpPage =
  | 'notice'
  | 'time-picker'
  | 'show-info-location-modal'
  | 'list-nexora-modal'
  | 'language-selection-popup'
  | 'terms-of-service-modal'
  | 'privacy-policy-modal'
  | 'help-popover'
  | 'contact-popover'
  | 'notification-type-popover'
  | 'flow-rate-display-modal'
  | 'showAdImage';
