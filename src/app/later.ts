import { toast } from '@/phone/toast';
import { words } from '@/services/authentication';

/** Stands where something is not built yet. A tap gets a word; a message from the server passes quietly. */
export function later(_what: string): (cause?: unknown) => void {
  return (cause) => {
    if (cause === undefined || cause instanceof Event) void toast(words.notBuiltYet);
  };
}
