import { computed, watchEffect } from 'vue';
import { onResume } from '@/phone/app';
import { readSystemLook, setStatusBar, systemIsDark } from '@/phone/appearance';
import { preferences } from '@/services/preferences';

/** The look in force: the user's choice, or the system's. */
export const isDark = computed(() =>
  preferences.appearance === 'F' ? systemIsDark.value : preferences.appearance === 'D',
);

export function followAppearance(): void {
  onResume(readSystemLook);
  watchEffect(() => {
    document.documentElement.classList.toggle('ion-palette-dark', isDark.value);
    void setStatusBar(isDark.value);
  });
}
