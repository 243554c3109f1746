import type { Answers, HttpAnswers } from './answer.ts';
import { account } from './account.ts';
import { clients } from './clients.ts';
import { core } from './core.ts';
import { options } from './options.ts';
import { registration } from './registration.ts';
import { sharing } from './sharing.ts';
import { signIn } from './sign-in.ts';

/** Every feature brings its answers along in a file of its own. */
export const answers: Answers = { ...core, ...options, ...account, ...sharing };

export const httpAnswers: HttpAnswers = { ...signIn, ...registration, ...clients };
