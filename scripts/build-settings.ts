type Settings = Partial<Record<string, string>>;

/** Settings that an app can be built without, and what happens then. */
const optional = [
  {
    names: ['VITE_MAP_SCRIPT_URL', 'VITE_MAP_API_KEY'],
    without:
      'Nobody can register, add a gateway or change its place: that takes the map service. Its key must allow https://localhost/* and capacitor://localhost/*.',
  },
  { names: ['VITE_PUSH_APP_ID'], without: 'Phones get no warnings of leaks, frost or empty batteries.' },
  { names: ['VITE_CLIENT_PASSWORD'], without: 'Contractors can open no accounts for their clients.' },
  {
    names: ['VITE_WEB_SITE'],
    without: '"Close Account", the manual and all help lead to www.example.com, and the health check fails.',
  },
  {
    names: [
      'VITE_MAP_SITE',
      'VITE_SUPPORT_EMAIL',
      'VITE_ENQUIRY_EMAIL',
      'VITE_ANDROID_STORE_PAGE',
      'VITE_IOS_STORE_PAGE',
      'VITE_SOCIAL_PAGE',
      'VITE_SOCIAL_PAGE_ID',
      'VITE_MICROBLOG_PAGE',
    ],
    without: 'The app has examples in their place, which lead nowhere.',
  },
];

/** Why no phone app can be made with these settings. A phone has no server at the origin of its page. */
export function refusalOf({ VITE_BASE_URL: address = '' }: Settings): string | undefined {
  if (address.startsWith('https://') && URL.canParse(address) && new URL(address).origin === address) return undefined;
  const found = address ? `is "${address}"` : 'is not set';
  return `VITE_BASE_URL ${found}: .env.production must name the cloud server's origin, like https://cloud.example.com (no path, no slash at the end).`;
}

/** What an app with these settings lacks, and which of them would mend it. */
export const warningsOf = (settings: Settings): string[] =>
  optional.flatMap(({ names, without }) => {
    const missing = names.filter((name) => !settings[name]);
    return missing.length ? [`Not set: ${missing.join(', ')}. ${without}`] : [];
  });
