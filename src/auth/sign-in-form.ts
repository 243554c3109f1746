import { computed, ref } from 'vue';
import { checkedForm } from '@/app/input/checked-form';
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
    /** The kept password stands in for the one that isn't typed. */
    usesKept: computed(() => !!keptPasswordOf(fields)),
    /** On a slow phone the user may have begun to type by then: that stays. */
    offer: (found: KeptSignIn | undefined): void => {
      kept.value = found;
      if (found && !fields.username) change(fields, { username: found.username, invitee: found.invitee });
    },
    /** Who signs in when the form is sent. */
    who: (): KeptSignIn => ({ ...fields, password: passwordOf(fields) }),
  };

  function passwordOf(typed: KeptSignIn): string {
    return typed.password.trim() || keptPasswordOf(typed);
  }

  /** It is good for its own user alone. */
  function keptPasswordOf({ username, invitee }: KeptSignIn): string {
    const { value } = kept;
    return value && value.username === username.trim() && value.invitee === invitee ? value.password : '';
  }
}
