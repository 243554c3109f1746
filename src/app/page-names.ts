/** Everything that opens over the screen, by name; `templates/pages.ts` gives each its component. */
export type PopUpPage = 'notice' | 'time-picker' | 'show-info-location-modal' | 'list-nexora-modal';
