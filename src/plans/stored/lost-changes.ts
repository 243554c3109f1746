import { watch } from 'vue';
import { afterOtherValues, isAwaitedAbout, type Sent } from '@/app/link/commands';
import { mainState } from '@/app/screen/main-state';
import { account } from '@/services/nexora';

/**
 * A change of the plan that a device keeps to. The server only stores it, and the gateway waters on as before until this
 * phone sends what is to follow. As a rule the answer sets that off; this is for the changes that get no answer of theirs.
 */
interface Change {
  /** Whether the device list holds it. */
  isStored: () => boolean;
  /** Has the gateway do what the device list says by now. */
  follow: () => void;
}

interface LostChange extends Change {
  sent: Sent;
}

/** Those that have had no answer yet, and those that a device list holds instead. */
const open = mainState(() => ({ changes: [] as LostChange[], stored: [] as LostChange[] }));

/** Those that a device list has told of: a late answer adds nothing. */
const toldByList = new WeakSet<Sent>();

/** Sees to it that the gateway follows a change, also when the server makes other values of it or its answer gets lost. */
export function followWithoutAnswer(sent: Sent, change: Change): void {
  afterOtherValues(sent, () => followAnswer(sent, change.follow));
  open.changes.push({ sent, ...change });
}

/** A change has an answer: what is to follow is done now, unless a device list has led to it already. */
export function followAnswer(sent: Sent, follow: () => void): void {
  open.changes = open.changes.filter((change) => change.sent !== sent);
  if (!toldByList.has(sent)) follow();
}

watch(account, () => {
  const lost = open.changes.filter(({ sent }) => sent.late);
  open.changes = open.changes.filter(({ sent }) => !sent.late);
  const stored = lost.filter(({ isStored }) => isStored());
  for (const { sent } of stored) toldByList.add(sent);
  open.stored.push(...stored);
});

// The user may have asked the device for something else since: only after that is it known what it does.
watch(
  () => open.stored.filter(({ sent }) => !isAwaitedAbout(sent.about)),
  (due) => {
    if (!due.length) return;
    open.stored = open.stored.filter((change) => !due.includes(change));
    for (const { follow } of due) follow();
  },
);
