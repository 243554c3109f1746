/** The languages of the app, in the order of its lists. */
export const languages = ['en', 'de', 'fr', 'es', 'it', 'ja', 'zh-Hans'] as const;

export type Language = (typeof languages)[number];
