/** Everything that opens over the screen, by name; `templates/pages.ts` gives each its component. */
export type PopUpPage =
  | 'notice'
  | 'time-picker'
  | 'show-info-location-modal'
  | 'list-nexora-modal'
  | 'list-all-watering-pn-modal'
  | 'show-more-icon'
  | 'language-selection-popup'
  | 'terms-of-service-modal'
  | 'privacy-policy-modal'
  | 'sign-out'
  | 'help-popover'
  | 'contact-popover'
  | 'notification-type-popover'
  | 'flow-rate-display-modal'
  | 'showAdImage';
