import type { Answers, HttpAnswers } from './answer.ts';
import { account } from './account.ts';
import { clients } from './clients.ts';
import { core } from './core.ts';
import { inAppImages } from './in-app-images.ts';
import { instant } from './instant.ts';
import { notifications } from './notifications.ts';
import { options } from './options.ts';
import { registration } from './registration.ts';
import { sharing } from './sharing.ts';
import { signIn } from './sign-in.ts';

/** Every feature brings its answers along in a file of its own. */
export const answers: Answers = {
  ...core,
  ...options,
  ...account,
  ...sharing,
  ...instant,
  ...notifications,
  ...inAppImages,
};

export const httpAnswers: HttpAnswers = { ...signIn, ...registration, ...clients };
