import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { closePopUps, openPopUp, popUps } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import { change } from '@/protocol/change';
import { DeviceType, valveController } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { Flag } from '@/protocol/messages';
import { gateways, user } from '@/services/account';
import { session } from '@/services/session';

/**
 * The picture on screen. The app sends these fields when it asks for the page about the picture. `fileName` is also the
 * picture's address.
 */
export const shownImage = mainState(() => ({ fileName: '', country: '', lan: '' }));

/** Where the user's first gateway stands, and the day on which pictures were last asked for. */
const request = mainState(() => ({ country: '', day: '' }));

const DELAY_AFTER_START = 1000;

/** Asks for new pictures once the device list of a fresh start is there. */
export function fetchFirstImages(): void {
  const country = gateways.value[0]?.country;
  if (!country || !user.value.imgF || user.value.iam) return;
  request.country = country.toUpperCase();
  setTimeout(fetchImages, DELAY_AFTER_START);
}

/** Asks again on another day, whenever the link is back. */
export function fetchDailyImages(): void {
  if (!request.country || request.day === today()) return;
  request.day = today();
  fetchImages();
}

/** Shows at most one new picture, and tells the server which ones the user has seen. */
export function onGetImgFileListRes({ files, worldFiles, country }: ServerEvents['getImgFileList-res']): void {
  const { imgF: seen, iam } = user.value;
  if (!seen || iam || !Array.isArray(files) || !Array.isArray(worldFiles)) return;
  request.day = today();
  const offered = [...[...files].sort(), ...[...worldFiles].sort()];
  const next = offered.find((entry) => !seen.includes(entry));
  const kept = seen.filter((entry) => offered.includes(entry));
  if (!next && kept.length === seen.length) return;
  user.value.imgF = next ? [...kept, next] : kept;
  const inviteeFlag = session.get('inviteeLogin') as Flag;
  sendSocketCmd('updateImgFileList', { userId: session.get('userId'), inviteeFlag, imgF: user.value.imgF });
  if (next && !showsOwnedProduct(next)) showImageFile(next, files.includes(next) ? country : 'all');
}

export const closeImage = (): void => closePopUps('in-app-image');

/** Asks for the page that tells more about the picture. */
export function fetchImagePage(): void {
  if (!refused(phoneOffline)) sendSocketCmd('getImageDetailsUrl', { ...shownImage });
}

export function onGetImageDetailsUrlRes({ result, url }: ServerEvents['getImageDetailsUrl-res']): void {
  if (result !== 'Success' || !url) return;
  void openInBrowser(url);
  closeImage();
}

/** Asks for the picture that the makers of such pictures are trying out. */
export const fetchTestImage = (): void =>
  void sendSocketCmd('getTestImgFile', undefined, { quiet: true, whenTimedOut: () => 'nothing' });

export function onGetTestImgFileRes({ files }: ServerEvents['getTestImgFile-res']): void {
  if (files?.[0]) showImageFile(files[0], shownImage.country);
}

function fetchImages(): void {
  if (user.value.iam) return;
  const quietly = { quiet: true, whenTimedOut: () => 'nothing' as const };
  sendSocketCmd('getImgFileList', { gWcountry: request.country }, quietly);
}

const today = (): string => new Date().toDateString();

/** A second picture takes the place of the one in view. */
function showImageFile(fileName: string, country: string): void {
  change(shownImage, { fileName, country, lan: user.value.lan ?? '' });
  if (!popUps.some(({ page }) => page === 'in-app-image')) openPopUp('in-app-image');
}

/** The name of a new product's picture contains its type. Users who own such a product don't see the picture. */
function showsOwnedProduct(entry: string): boolean {
  const product = Number(/._newproduct_(\d+)[^_]*_/.exec(entry)?.[1]);
  if (!product) return false;
  const isController = product === DeviceType.valveController4 || product === DeviceType.valveController4N32;
  return gateways.value
    .flatMap(({ pendravel }) => pendravel ?? [])
    .some(({ tType = 0 }) => (isController ? valveController.has(tType) : tType === product));
}
