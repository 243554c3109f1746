import { settings } from './settings';

const TIME_OUT = 10_000;

/** One place that the map service found. */
export interface FoundAddress {
  formatted_address: string;
  address_components: { short_name: string; types: string[] }[];
  geometry: { location: { lat(): number; lng(): number } };
}

type Question = { address: string } | { location: { lat: number; lng: number } };

interface Geocoder {
  geocode(question: Question, answer: (found: FoundAddress[] | null, status: string) => void): unknown;
}

declare global {
  interface Window {
    google?: { maps?: { Geocoder: new () => Geocoder } };
    initGMap?: () => void;
  }
}

let loading: Promise<Geocoder | undefined> | undefined;

/** The map service's geocoder, loaded when a form first needs it; `undefined` if the service can't be reached. */
export function loadGeocoder(): Promise<Geocoder | undefined> {
  loading ??= load().then((geocoder) => {
    if (!geocoder) loading = undefined;
    return geocoder;
  });
  return loading;
}

/** The places that match a question, the closest one first; empty if nothing is found, or no answer comes. */
export async function findAddresses(question: Question): Promise<FoundAddress[]> {
  const geocoder = await loadGeocoder();
  if (!geocoder) return [];
  return new Promise((resolve) => {
    setTimeout(() => resolve([]), TIME_OUT);
    const answered = geocoder.geocode(question, (found, status) => resolve(status === 'OK' && found ? found : []));
    // The service also returns a promise, which is rejected if nothing is found.
    Promise.resolve(answered).catch(() => resolve([]));
  });
}

function load(): Promise<Geocoder | undefined> {
  return new Promise((resolve) => {
    const finish = () => resolve(window.google?.maps && new window.google.maps.Geocoder());
    if (window.google?.maps) return finish();
    // The script calls this name when it is ready.
    window.initGMap = finish;
    setTimeout(finish, TIME_OUT);
    const script = document.createElement('script');
    const query = new URLSearchParams({ key: settings.mapApiKey, callback: 'initGMap' });
    script.src = `${settings.mapScriptUrl}/maps/api/js?${query}`;
    script.async = true;
    script.onerror = finish;
    document.body.append(script);
  });
}
