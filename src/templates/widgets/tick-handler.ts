import { nextTick, type Ref } from 'vue';

/** Reports a tick, and shows it only if the parent component takes it: many switches wait for the cloud's answer. */
export function tickHandler(model: Ref<boolean>) {
  return (event: Event): void => {
    const box = event.target as HTMLInputElement;
    model.value = box.checked;
    void nextTick(() => (box.checked = model.value));
  };
}
