import { ref } from 'vue';
import type { HttpPosts } from '@/protocol/http';
import { httpPost, httpSend, messageOf } from '@/services/http';
import { Lan } from '@/services/texts';

// Only the profile and password pages use this file, and no route leads to either.

/** An account with a person's name, and with the sign-in services that it is connected to. */
export interface Profile {
  firstName: string;
  lastName: string;
  email: string;
  username: string;
  /** The service that the account came from, and what others know about it. */
  provider?: string;
  additionalProvidersData?: Record<string, unknown>;
}

/** The page speaks English alone. */
export const profileTexts = {
  title: 'Edit your profile',
  firstName: 'First Name',
  lastName: 'Last Name',
  email: 'Email',
  username: 'Username',
  save: 'Save Profile',
  saved: 'Profile Saved Successfully',
};

/** The profile of the signed-in user. No sign-in brings one yet. */
export const profile = ref<Profile>();

export const hasConnectedAdditionalSocialAccounts = (): boolean =>
  Object.keys(profile.value?.additionalProvidersData ?? {}).length > 0;

export const isConnectedSocialAccount = (provider: string): boolean =>
  profile.value?.provider === provider || provider in (profile.value?.additionalProvidersData ?? {});

/** Changes the profile, and knows how the last change ended. */
export function profileEditor() {
  const success = ref(false);
  const error = ref('');

  async function attempt<Reply>(request: Promise<Reply>): Promise<Reply | undefined> {
    success.value = false;
    error.value = '';
    try {
      const reply = await request;
      success.value = true;
      return reply;
    } catch (failure) {
      error.value = messageOf(failure, Lan.failConServer);
      return undefined;
    }
  }

  async function keepAnswer(request: Promise<Profile>): Promise<void> {
    profile.value = (await attempt(request)) ?? profile.value;
  }

  return {
    success,
    error,
    updateUserProfile: (changed: Profile) => keepAnswer(httpSend('PUT', '/users', changed)),
    removeUserSocialAccount: (provider: string) =>
      keepAnswer(httpSend('DELETE', `/users/accounts?${new URLSearchParams({ provider })}`)),
    changeUserPassword: (details: HttpPosts['/users/password']['body']) =>
      attempt(httpPost('/users/password', details)),
  };
}
