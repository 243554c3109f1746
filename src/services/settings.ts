// Outside of Vite, such as in a plain Node script, there is no `import.meta.env`.
const env = (import.meta.env ?? {}) as Record<string, string | undefined>;

/** What a build of the app fixes. Each value comes from the variable beside it, or else suits development. */
export const settings = {
  /** Origin of the cloud server, without a slash at its end. Empty: the page's own. */
  baseUrl: env.VITE_BASE_URL || '',

  /** Origin of the map service's script. Empty: the page's own. */
  mapScriptUrl: env.VITE_MAP_SCRIPT_URL || '',
  mapApiKey: env.VITE_MAP_API_KEY || '',
  /** The map that users look places up in. */
  mapSite: env.VITE_MAP_SITE || 'https://maps.example.com',

  /** Application id at the push service, a UUID. Empty: the phone is not registered for push notifications. */
  pushAppId: env.VITE_PUSH_APP_ID || '',

  /** What every client account starts with, six digits. */
  clientPassword: env.VITE_CLIENT_PASSWORD || '',

  companyName: env.VITE_COMPANY_NAME || 'Brimvel',
  /** The maker's web site, without a slash at its end. */
  webSite: env.VITE_WEB_SITE || 'https://www.example.com',
  supportEmail: env.VITE_SUPPORT_EMAIL || 'support@example.com',
  /** For questions on the terms of service and the privacy policy. */
  enquiryEmail: env.VITE_ENQUIRY_EMAIL || 'enquiry@example.com',

  androidStorePage: env.VITE_ANDROID_STORE_PAGE || 'https://android-store.example.com/brimvel',
  iosStorePage: env.VITE_IOS_STORE_PAGE || 'https://ios-store.example.com/brimvel',
  socialPage: env.VITE_SOCIAL_PAGE || 'https://social.example.com/brimvel',
  /** The number by which the social network's own app knows that page. */
  socialPageId: env.VITE_SOCIAL_PAGE_ID || '1000',
  microblogPage: env.VITE_MICROBLOG_PAGE || 'https://microblog.example.com/brimvel',

  /** Five places to try the server's weather at, each "latitude,longitude", with semicolons between them. */
  weatherTestPoints: env.VITE_WEATHER_TEST_POINTS || '52.5,13.4;40.4,-3.7;35.7,139.7;-33.9,151.2;47.6,-122.3',
};

/**
 * Whether `webSite` is the maker's own. The address that stands in for it in a build without one belongs to somebody
 * else, who must learn nothing about a user.
 */
export const isOwnWebSite = (): boolean => !env.PROD || !!env.VITE_WEB_SITE;
