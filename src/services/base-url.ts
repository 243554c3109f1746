import { settings } from './settings';

/** Origin that every path of the cloud server follows; empty for the page's own. */
export const baseUrl = (): string => settings.baseUrl;
