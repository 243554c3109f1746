import { computed, reactive, ref, type ComputedRef } from 'vue';
import { change } from '@/protocol/change';

/** What is wrong with each field; `undefined` for a correct one. */
export type Problems<Fields> = Partial<Record<keyof Fields, string>>;

export interface CheckedForm<Fields> {
  fields: Fields;
  /** Empty until the form is first sent; from then on the errors follow what is typed. */
  errors: ComputedRef<Problems<Fields>>;
  /** To be called when the form is sent. */
  isRight: () => boolean;
  /** Puts back the values that the form began with. */
  restart: () => void;
}

/** The fields of one form on screen, with the rules that they must pass before anything is sent. */
export function checkedForm<Fields extends object>(
  start: Fields,
  check: (fields: Fields) => Problems<Fields>,
): CheckedForm<Fields> {
  const fields = reactive({ ...start }) as Fields;
  const sent = ref(false);
  const problems = computed(() => check(fields));
  return {
    fields,
    errors: computed(() => (sent.value ? problems.value : {})),
    isRight: () => {
      sent.value = true;
      return !Object.values(problems.value).some(Boolean);
    },
    restart: () => {
      sent.value = false;
      change(fields, start);
    },
  };
}

/** Only the first problem: a long form shows one at a time. */
export function firstOf<Fields>(problems: Problems<Fields>): Problems<Fields> {
  const [first] = Object.entries(problems).filter(([, problem]) => problem);
  return (first ? Object.fromEntries([first]) : {}) as Problems<Fields>;
}
