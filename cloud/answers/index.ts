import { account } from './account.ts';
import { adjusting } from './adjusting.ts';
import { alarms } from './alarms.ts';
import type { Answers, HttpAnswers } from './answer.ts';
import { batches } from './batches.ts';
import { clients } from './clients.ts';
import { copying } from './copying.ts';
import { core } from './core.ts';
import { deviceSettings } from './device-settings.ts';
import { devices } from './devices.ts';
import { firmware } from './firmware.ts';
import { gateways } from './gateways.ts';
import { history } from './history.ts';
import { inAppImages } from './in-app-images.ts';
import { instant } from './instant.ts';
import { names } from './names.ts';
import { notifications } from './notifications.ts';
import { options } from './options.ts';
import { order } from './order.ts';
import { pauses } from './pauses.ts';
import { plans } from './plans.ts';
import { radio } from './radio.ts';
import { registration } from './registration.ts';
import { sharing } from './sharing.ts';
import { signIn } from './sign-in.ts';
import { valves } from './valves.ts';
import { waterMeter } from './water-meter.ts';
import { weather } from './weather.ts';

/** Every feature brings its answers along in a file of its own. */
export const answers: Required<Answers> = {
  ...core,
  ...options,
  ...names,
  ...order,
  ...deviceSettings,
  ...radio,
  ...firmware,
  ...account,
  ...sharing,
  ...instant,
  ...batches,
  ...plans,
  ...adjusting,
  ...pauses,
  ...copying,
  ...notifications,
  ...inAppImages,
  ...weather,
  ...history,
  ...alarms,
  ...waterMeter,
  ...valves,
  ...gateways,
  ...devices,
};

export const httpAnswers: Required<HttpAnswers> = { ...signIn, ...registration, ...clients };
