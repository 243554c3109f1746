import { settings } from './settings';

export { tableOf } from './texts';

/** Origin that every path of the cloud server follows; empty for the page's own. */
export const baseUrl = (): string => settings.baseUrl;
