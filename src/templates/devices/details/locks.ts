import { lockClosed, lockClosedOutline, lockOpenOutline } from 'ionicons/icons';

/**
 * By a device's `cls`: its button works, needs a long press, or does nothing. The last three fields are keys of texts.
 */
export const locks = [
  { cls: 0, icon: lockOpenOutline, tone: 'success', state: 'hw5', explanation: 'hw8', choice: 'hw13' },
  { cls: 1, icon: lockClosedOutline, tone: 'warning', state: 'hw6', explanation: 'hw9', choice: 'hw14' },
  { cls: 2, icon: lockClosed, tone: 'danger', state: 'hw7', explanation: 'hw10', choice: 'hw15' },
] as const;
