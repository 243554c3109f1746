import { reactive, watch } from 'vue';
import { LABEL_ID_LENGTH } from '@/app/garden/device-id';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { closeKeyboard } from '@/phone/keyboard';
import { detectPosition, PositionError } from '@/phone/location';
import { change } from '@/protocol/change';
import type { GardenPlace } from '@/protocol/gateway-messages';
import { findAddresses, loadGeocoder, type FoundAddress } from '@/services/maps';
import { Lan } from '@/services/texts';

/** How far a form is in finding out where its gateway stands. */
export interface PlaceStep {
  /** Whether the form offers to look for the place. */
  mayDetect: boolean;
  detected?: GardenPlace;
  /** The key of the text that tells why the user has to type the place; `undefined` if he needn't. */
  typingReason?: 'gLocErr1' | 'gLocErr2' | 'gLocErr3' | 'gLocErr4';
  city: string;
  state: string;
  country: string;
  /** Whether the user has sent a typed place: from then on the form marks missing parts. */
  sent: boolean;
}

/** The start of this step. It begins anew when the user edits the gateway's ID. */
export function placeStep(gatewayId = () => ''): PlaceStep {
  const step = reactive(start());
  watch(gatewayId, (id) => {
    if (id && id.length < LABEL_ID_LENGTH) restart(step);
  });
  return step;
}

const start = (): PlaceStep => ({
  mayDetect: true,
  detected: undefined,
  typingReason: undefined,
  city: '',
  state: '',
  country: '',
  sent: false,
});

/**
 * The place to send, once there is one. Until then the step goes on: it looks for the phone's place and lets the user
 * confirm that, or asks for what is missing.
 */
export async function settlePlace(step: PlaceStep, noMapTitle = Lan.errorTitle): Promise<GardenPlace | undefined> {
  if (!(await whileCovered(loadGeocoder()))) {
    errorPopUp(noMapTitle, Lan.noMap);
    return undefined;
  }
  if (step.detected) return step.detected;
  if (step.typingReason) return findTyped(step);
  await detectPlace(step);
  return undefined;
}

/** Looks for the place of the phone, which the user holds beside the gateway. */
export async function detectPlace(step: PlaceStep): Promise<void> {
  closeKeyboard();
  await whileCovered(detect(step), `${Lan.detectingGeo}...`);
}

export function typePlace(step: PlaceStep, part: 'city' | 'state' | 'country', text: string): void {
  step[part] = text;
}

/** Drops a detected place that the user calls wrong, and lets the user type the right one. */
export function rejectPlace(step: PlaceStep): void {
  change(step, { ...start(), mayDetect: false, typingReason: 'gLocErr3' });
}

/** Begins anew, but keeps what was typed. */
function restart(step: PlaceStep): void {
  const { city, state, country } = step;
  change(step, { ...start(), city, state, country });
}

async function detect(step: PlaceStep): Promise<void> {
  try {
    const { latitude: lat, longitude: lng } = await detectPosition();
    // The first address names the street. So the user sees, and the server gets, the text of the second one.
    const [nearest, wider] = await findAddresses({ location: { lat, lng } });
    if (!wider) return void (step.typingReason = 'gLocErr2');
    step.detected = { geoLoc: wider.formatted_address, ...areaOf(nearest), coord: [lng, lat] };
    change(step, { mayDetect: false, typingReason: undefined });
  } catch (error) {
    const unsupported = error instanceof PositionError && error.reason === 'unsupported';
    change(step, unsupported ? { typingReason: 'gLocErr1' } : { typingReason: 'gLocErr2', mayDetect: false });
  }
}

async function findTyped(step: PlaceStep): Promise<GardenPlace | undefined> {
  step.sent = true;
  const typed = [step.city, step.state, step.country].map((part) => part.trim());
  if (typed.includes('')) return undefined;
  const [found] = await whileCovered(findAddresses({ address: typed.join(',') }), `${Lan.checkGeo}...`);
  if (!found) {
    step.typingReason = 'gLocErr4';
    return undefined;
  }
  const { location } = found.geometry;
  return {
    geoLoc: shorten(found.formatted_address, typed[1]),
    ...areaOf(found),
    coord: [location.lng(), location.lat()],
  };
}

function areaOf({ address_components: parts }: FoundAddress): Pick<GardenPlace, 'region' | 'country'> {
  const nameOf = (type: string) => parts.filter(({ types }) => types.includes(type)).pop()?.short_name || undefined;
  return { region: nameOf('administrative_area_level_1'), country: nameOf('country') };
}

/** The last two parts of an address, or all of it if the first of these two is only the state. */
function shorten(address: string, state: string): string {
  const parts = address.split(',').map((part) => part.trim());
  const [area] = parts.slice(-2);
  const isState = area.toLowerCase() === state.toLowerCase();
  return parts.length < 3 || isState ? address.trim() : parts.slice(-2).join(', ');
}
