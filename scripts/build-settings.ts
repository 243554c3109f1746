type Settings = Partial<Record<string, string>>;

/** Settings that an app runs without, and what it then lacks. */
const optional = {
  VITE_MAP_SCRIPT_URL: 'maps',
  VITE_MAP_API_KEY: 'maps',
  VITE_PUSH_APP_ID: 'push notifications',
  VITE_CLIENT_PASSWORD: 'new accounts for the clients of contractors',
};

/** Why no phone app can be made with these settings. A phone has no server at the origin of its page. */
export function refusalOf({ VITE_BASE_URL: address = '' }: Settings): string | undefined {
  if (address.startsWith('https://') && URL.canParse(address) && new URL(address).origin === address) return undefined;
  const found = address ? `is "${address}"` : 'is not set';
  return `VITE_BASE_URL ${found}: .env.production must name the cloud server's origin, like https://cloud.example.com (no path, no slash at the end).`;
}

export const warningsOf = (settings: Settings): string[] =>
  Object.entries(optional)
    .filter(([name]) => !settings[name])
    .map(([name, lacking]) => `${name} is not set: this app has no ${lacking}.`);
