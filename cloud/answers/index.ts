import type { Answers, HttpAnswers } from './answer.ts';
import { clients } from './clients.ts';
import { core } from './core.ts';
import { registration } from './registration.ts';
import { signIn } from './sign-in.ts';

/** Every feature brings its answers along in a file of its own. */
export const answers: Answers = { ...core };

export const httpAnswers: HttpAnswers = { ...signIn, ...registration, ...clients };
