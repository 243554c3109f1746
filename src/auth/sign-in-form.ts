import { computed, ref } from 'vue';
import { checkedForm } from '@/app/input/checked-form';
import { sentPassword } from '@/app/input/checks';
import { change } from '@/protocol/change';
import { Lan } from '@/services/texts';
import type { KeptSignIn } from './kept-sign-in';

/** Name and password, typed or kept by the phone. A kept password never enters the form, where it could be shown. */
export function signInForm() {
  const kept = ref<KeptSignIn>();
  const { fields, errors, isRight } = checkedForm({ username: '', password: '', invitee: false }, (typed) => ({
    username: typed.username.trim() ? undefined : Lan.enterusername,
    password: passwordOf(typed) ? undefined : Lan.enterpassword,
  }));
  return {
    fields,
    errors,
    isRight,
    /** Whether the phone keeps a password for this user, so that none has to be typed. */
    usesKept: computed(() => !!keptPasswordOf(fields)),
    /** Puts the kept sign-in into the form. On a slow phone the user may have typed a name already: that one stays. */
    offer: (found: KeptSignIn | undefined): void => {
      kept.value = found;
      if (found && !fields.username) change(fields, { username: found.username, invitee: found.invitee });
    },
    /** Who signs in when the form is sent. */
    who: (): KeptSignIn => ({ ...fields, password: passwordOf(fields) }),
  };

  function passwordOf(typed: KeptSignIn): string {
    return sentPassword(typed.password) || keptPasswordOf(typed);
  }

  /** The kept password, but only for the user to whom it belongs. */
  function keptPasswordOf({ username, invitee }: KeptSignIn): string {
    const { value } = kept;
    return value && value.username === username.trim() && value.invitee === invitee ? value.password : '';
  }
}
