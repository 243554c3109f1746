import { reactive, ref, shallowReactive, watch } from 'vue';
import { errorPopUp, popUps, type PopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { answers, echoes, interimAnswers, type Command, type Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { Reply } from '@/protocol/messages';
import { account } from '@/services/account';
import { connectLink, emit, linked, renewLink, withdraw } from '@/services/socket';
import { Lan, words } from '@/services/texts';
import { callOff, startTimeOut, type TimeOut } from '@/services/time-outs';
import { coverForOrder } from './order-waits';
import { fitOf, isRefusal, type Fit } from './own-answers';

/** One unit of time-out: how long most answers may take. */
export const TimeOutPeriod = 10_000;

/** For how many ms an answer still counts after its time-out. */
const LATE_ANSWER = 60_000;

/** How long the exact answer may take after one with other values. */
const EXACT_ANSWER = 3000;

/** What this phone sent, kept for its answer. */
export interface Sent<C extends Command = Command> {
  command: C;
  payload: Commands[C];
  /** The gateway or device that the command is for: the answer is applied to it, whatever is on screen by then. */
  about: string;
  /** The devices that the command names only by their places, in the same order. */
  devices?: string[];
  /** Whether the screen isn't covered, as nobody waits for the answer. */
  quiet?: boolean;
  /** Whether several devices get the same order, so that a refusal has to name its device. */
  isOneOfMany?: boolean;
  /** Whether the wait has ended without the answer, which may still come. */
  late?: boolean;
  /** What has come of the command; `undefined` while that is open. */
  outcome?: 'done' | 'refused' | 'otherValues' | 'unknown';
  /** The number of the device list that it was sent from; a newer one may hold its change already. */
  list?: number;
}

export interface SendOptions<C extends Command> {
  about?: string;
  devices?: string[];
  /** Time-out as a number of `TimeOutPeriod`s. */
  periods?: number;
  /** The screen isn't covered while the answer is awaited, and a time-out shows only what `whenTimedOut` returns. */
  quiet?: boolean;
  isOneOfMany?: boolean;
  /** The text on the covered screen. */
  waiting?: string;
  /** Runs when no answer came in time. The result changes what else happens then. */
  whenTimedOut?: (sent: Sent<C>) => AfterTimeOut | void;
}

/** `text` replaces the general message. 'nothing' means that no message shows, and that the link isn't renewed. */
export type AfterTimeOut = { text: string } | 'nothing';

/**
 * The page for the home network sends some commands with these time-outs and payloads, instead of the features' own.
 */
export type CommandOverrides = {
  [C in Command]?: { periods?: number; rewrite?: (payload: Commands[C]) => Commands[C] };
};

export const commandOverrides: CommandOverrides = {};

interface Awaited {
  sent: Sent;
  timer: TimeOut;
  uncover: () => void;
  /** Whether the interim answer has come. */
  isHalfway?: boolean;
  /** Set by an answer with other values: the time that is left for the exact one. */
  doubt?: TimeOut;
  /** The pop-up that tells that the command failed, or that the server holds other values. */
  alert?: PopUp;
  /** All commands of a series share this function, and are recognised by it: one pop-up tells of all their failures. */
  whenTimedOut?: unknown;
}

const awaited = shallowReactive<Awaited[]>([]);

/** Stands for all gateways and devices in the `about` of a request for the device list. */
const ALL_DEVICES = 'all';

/** Gateways and devices about which a command has timed out: the next device list tells what came of it. */
const inDoubt = reactive(new Set<string>());

/** The number of the present device list. */
let listNumber = 0;

watch(
  account,
  () => {
    listNumber++;
    inDoubt.clear();
  },
  { flush: 'sync' },
);

/** Whether a newer device list has come since a command was sent. */
export const isFromOldList = ({ list }: Sent): boolean => list !== listNumber;

/** Whether an answer was lost, so that the link needs renewing. That waits until no other command is awaited. */
let renewalDue = false;

/** Whether an answer to one of these commands is still awaited in time. */
export const isAwaited = (...commands: Command[]): boolean =>
  awaitedInTime().some(({ command }) => commands.includes(command));

/** Whether the device list is on its way over HTTPS, or messages that came in meanwhile still wait to be handled. */
export const isTreeLoading = ref(false);

/** Whether the lists have the same order as at the server: no newer device list is awaited, or has failed to come. */
export const areListsFresh = (): boolean =>
  linked.value && !isTreeLoading.value && !isAwaited('getAllDevices') && !inDoubt.has(ALL_DEVICES);

/** To be called when the device list is known to lack something: it doesn't count as fresh until a newer one has come. */
export const doubtLists = (): void => void inDoubt.add(ALL_DEVICES);

/** Whether the records say for sure what a device does now: no answer that may change them is awaited, or lost. */
export const isCertain = (deviceId: string): boolean =>
  linked.value &&
  !isTreeLoading.value &&
  !inDoubt.has(deviceId) &&
  !awaitedInTime().some((sent) => sent.command === 'getAllDevices' || subjectsOf(sent).includes(deviceId));

/** Whether the user has waited until the answer to a command came. */
export const hasUserWaited = (sent: Sent | undefined): boolean => !!sent && !sent.late && !sent.quiet;

/** Ends when all these commands have their answers, or their waits have ended without. */
export async function untilAnswered(commands: Sent[]): Promise<void> {
  const isOver = () => commands.every(({ outcome, late }) => outcome || late);
  if (!isOver()) await new Promise((resolve) => watch(isOver, resolve, { once: true }));
}

/** The payloads of this phone's unanswered commands: with them a setting shows at once what the user has chosen. */
export const awaitedPayloads = <C extends Command>(command: C): Commands[C][] =>
  awaitedInTime()
    .filter((sent) => sent.command === command)
    .map(({ payload }) => payload as Commands[C]);

/** Sends a command as soon as the link is up, and waits for its answer, whose handler also gets the returned object. */
export function sendSocketCmd<C extends Command>(
  command: C,
  payload: Commands[C],
  options: SendOptions<C> = {},
): Sent<C> {
  const { about = '', devices, quiet, isOneOfMany } = options;
  const { periods = options.periods, rewrite = (same: Commands[C]) => same } = commandOverrides[command] ?? {};
  const sent: Sent<C> = shallowReactive({
    command,
    // A copy, because an editor may change its draft while the answer is awaited.
    payload: plainCopy(rewrite(payload)),
    about,
    devices,
    quiet,
    isOneOfMany,
    list: listNumber,
  });
  prepareLink();
  if (answersOf(command).length) awaitAnswer(sent, { ...options, periods } as SendOptions<Command>);
  // No answer will come, so nobody would notice that this command still waits for the link. It is dropped after ten
  // seconds, not sent hours later.
  else startTimeOut(TimeOutPeriod, () => withdraw(command, sent.payload));
  emit(command, sent.payload);
  return sent;
}

/**
 * To be called before sending: brings up a link that is down, and tests one that was silent. The test is left out while
 * a device list is awaited, or has just failed to come: on a slow link the answer would come only after the list, and
 * the link would seem dead.
 */
export function prepareLink(): void {
  const isListLate = isAwaited('getAllDevices') || Math.abs(Date.now() - listLostAt) < TimeOutPeriod;
  if (!linked.value || !isListLate) connectLink();
}

/** When a device list last failed to come. */
let listLostAt = 0;

/**
 * Asks for the device list in the background. If it gets lost, asks once more, unless another one has come by then.
 * Features call `fetchTree`, which sends nothing while a list is on its way over HTTPS.
 */
export const askForTree = (): Sent => sendListRequest(() => startTimeOut(LATE_ANSWER, repeatListRequest));

function repeatListRequest(): void {
  if (inDoubt.has(ALL_DEVICES) && !isAwaited('getAllDevices')) sendListRequest();
}

const sendListRequest = (ifLost?: () => void): Sent =>
  sendSocketCmd('getAllDevices', undefined, {
    about: ALL_DEVICES,
    quiet: true,
    whenTimedOut: () => {
      listLostAt = Date.now();
      ifLost?.();
      return 'nothing';
    },
  });

/** Forgets all requests for a device list: a new connection doesn't bring answers to what was asked on the old one. */
export function forgetTreeRequests(): void {
  for (const entry of awaited.filter(({ sent }) => sent.command === 'getAllDevices')) {
    withdraw(entry.sent.command, entry.sent.payload);
    forget(entry);
  }
}

/**
 * Whether this phone sent a command with this user ID and waits for such an event: the server may repeat the ID in its
 * answer.
 */
export const wasSentAs = (userId: string | undefined, event: ServerEvent): boolean =>
  awaited.some(
    ({ sent }) => answersOf(sent.command).includes(event) && (sent.payload as Reply | undefined)?.userId === userId,
  );

/** The awaited command that a message of the server answers. Its wait ends, unless another answer must follow. */
export function takeAnswered<E extends ServerEvent>(event: E, message: ServerEvents[E]): Sent | undefined {
  const entry = awaitedWith('own', event, message);
  if (entry && isInterim(entry.sent.command, event, message)) {
    entry.isHalfway = true;
    callOff(entry.doubt);
  } else if (entry) {
    entry.sent.outcome = isRefusal(message) ? 'refused' : 'done';
    forget(entry);
    takeBackAlert(entry);
  }
  renewWhenIdle();
  return entry?.sent;
}

/** Closes the pop-up about a failure, as the answer has come after all; one about a series waits for all answers. */
function takeBackAlert({ alert, whenTimedOut }: Awaited): void {
  const other = awaited.find((entry) => whenTimedOut && entry.whenTimedOut === whenTimedOut && entry.sent.late);
  if (other) other.alert ??= alert;
  else alert?.close();
}

/** The awaited command that a message answers with other values. The exact answer has only a little more time then. */
export function takeInexactlyAnswered<E extends ServerEvent>(event: E, message: ServerEvents[E]): Sent | undefined {
  const entry = awaitedWith('otherValues', event, message);
  if (entry && !entry.isHalfway) entry.doubt ??= startTimeOut(EXACT_ANSWER, () => endWithOtherValues(entry));
  return entry?.sent;
}

/** Forgets all awaited commands, as when the session ends. */
export function forgetAwaited(): void {
  [...awaited].forEach(forget);
  inDoubt.clear();
  listLostAt = 0;
}

function awaitedWith(fit: Fit, event: ServerEvent, message: unknown): Awaited | undefined {
  const fitting = awaited.filter((entry) => isDue(entry, event, message) && fitOf(event, message, entry.sent) === fit);
  return fitting.find(({ sent }) => !sent.late) ?? fitting[0];
}

/**
 * Whether an event may answer this command now. A final success belongs to another phone's command if this one's
 * interim answer had other values, or must come first and is still missing.
 */
function isDue({ sent: { command }, isHalfway, doubt }: Awaited, event: ServerEvent, message: unknown): boolean {
  if (!answersOf(command).includes(event)) return false;
  const isInterimDue = !isHalfway && command in interimAnswers && (echoes[command].interimFirst || !!doubt);
  return !isInterimDue || event === interimAnswers[command] || (message as Reply).result !== 'Succeed';
}

function isInterim(command: Command, event: ServerEvent, message: unknown): boolean {
  const { result, running } = (message ?? {}) as { result?: string; running?: boolean };
  return interimAnswers[command] === event && result === 'Succeed' && running !== false;
}

function answersOf(command: Command): readonly ServerEvent[] {
  return (answers as Partial<Record<Command, readonly ServerEvent[]>>)[command] ?? [`${command}-res` as ServerEvent];
}

/** All gateways and devices that a command is about. */
const subjectsOf = ({ about, devices = [] }: Sent): string[] => [about, ...devices];

const awaitedInTime = (): Sent[] => awaited.map(({ sent }) => sent).filter(({ late }) => !late);

function awaitAnswer(sent: Sent, options: SendOptions<Command>): void {
  const entry: Awaited = {
    sent,
    whenTimedOut: options.whenTimedOut,
    uncover: options.quiet ? () => {} : coverForOrder(options.waiting).end,
    timer: startTimeOut((options.periods ?? 1) * TimeOutPeriod, () => timeOut(entry, options)),
  };
  awaited.push(entry);
}

/** Tells the user that the command failed, and renews the link, which also brings a new device list. */
function timeOut(entry: Awaited, options: SendOptions<Command>): void {
  if (entry.doubt && !entry.isHalfway) return endWithOtherValues(entry);
  for (const id of subjectsOf(entry.sent)) inDoubt.add(id);
  endWait(entry);
  const then = options.whenTimedOut?.(entry.sent);
  renewalDue ||= then !== 'nothing';
  renewWhenIdle();
  if (then === 'nothing') return;
  const text = then?.text ?? (entry.sent.quiet ? '' : Lan.timeout);
  if (text) entry.alert = errorPopUp(Lan.errorTitle, text);
}

/**
 * Ends the wait because the server holds other values than were sent. No message was lost, so the link stays. The user
 * is told once for a series of commands, and not after a time-out; a new device list shows the values.
 */
function endWithOtherValues(entry: Awaited): void {
  entry.sent.outcome = 'otherValues';
  const isTold = entry.sent.late || entry.sent.quiet || popUps.some(({ props }) => props.text === words.otherValues);
  endWait(entry);
  askForTree();
  if (!isTold) entry.alert = errorPopUp(Lan.note, words.otherValues);
  renewWhenIdle();
}

/** Ends the user's wait: a command that has not gone out yet is dropped, but a late answer still counts. */
function endWait(entry: Awaited): void {
  const { sent } = entry;
  sent.late = true;
  entry.uncover();
  callOff(entry.timer);
  callOff(entry.doubt);
  // Counted from when the answer was due, as the phone may have slept for hours since.
  entry.timer = startTimeOut(entry.timer.due + LATE_ANSWER - Date.now(), () => forget(entry));
  withdraw(sent.command, sent.payload);
}

function renewWhenIdle(): void {
  if (!renewalDue || awaitedInTime().length) return;
  renewalDue = false;
  renewLink();
}

function forget(entry: Awaited): void {
  entry.sent.outcome ??= 'unknown';
  callOff(entry.timer);
  callOff(entry.doubt);
  entry.uncover();
  const index = awaited.indexOf(entry);
  if (index >= 0) awaited.splice(index, 1);
}
