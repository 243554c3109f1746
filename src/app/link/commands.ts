import { reactive, shallowReactive, watch } from 'vue';
import { errorPopUp, popUps, type PopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { answers, echoes, interimAnswers, type Command, type Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { Reply } from '@/protocol/messages';
import { account } from '@/services/nexora';
import { connectLink, emit, linked, renewLink, withdraw } from '@/services/socket';
import { Lan, words } from '@/services/texts';
import { callOff, startTimeOut, type TimeOut } from '@/services/time-outs';
import { waitForOrder } from './order-waits';
import { fitOf, isRefusal, type Fit } from './own-answers';

/** One unit of time-out: how long most answers may take. */
export const TimeOutPeriod = 10_000;

/** A timed-out command still takes its answer for this long. */
const LATE_ANSWER = 60_000;

/** How long the exact answer may take after one with other values. */
const EXACT_ANSWER = 3000;

/** What this phone sent, kept for its answer. */
export interface Sent<C extends Command = Command> {
  command: C;
  payload: Commands[C];
  /** The gateway or device that the command is for: the answer is applied to it, whatever is on screen by then. */
  about: string;
  /** The devices that it names only by their places, in the order that these had. */
  devices?: string[];
  /** It covers nothing: nobody waits for its answer. */
  quiet?: boolean;
  /** One of several devices that get the same order, so that a refusal has to say which one it is about. */
  isOneOfMany?: boolean;
  /** The wait had ended, and the user was told so, before its answer came. */
  late?: boolean;
  /** What has come of it; nothing as long as its answer may still come. */
  outcome?: 'done' | 'refused' | 'otherValues' | 'unknown';
  /** The number of the device list that it was sent from; a newer one may hold its change already. */
  list?: number;
}

export interface SendOptions<C extends Command> {
  about?: string;
  devices?: string[];
  /** Time-out in units of `TimeOutPeriod`. */
  units?: number;
  /** The screen stays free while the command is awaited, and a time-out without words of its own is not told. */
  quiet?: boolean;
  isOneOfMany?: boolean;
  /** What it says while it is covered. */
  waiting?: string;
  /** Runs when no answer came. What it returns says what is still to do; nothing means: as for every command. */
  timedOut?: (sent: Sent<C>) => AfterTimeOut | void;
}

/** Other words than the general ones; or nothing: no words, and the link stays as it is. */
export type AfterTimeOut = { text: string } | 'nothing';

/** How a command goes out, where a page has another time-out or payload for it than its feature. */
export type CommandForms = { [C in Command]?: { units?: number; rewrite?: (payload: Commands[C]) => Commands[C] } };

export const commandForms: CommandForms = {};

interface Awaited {
  sent: Sent;
  timer: TimeOut;
  uncover: () => void;
  /** Its interim answer has come. */
  isHalfway?: boolean;
  /** Set by an answer with other values: the time that is left for the exact one. */
  doubt?: TimeOut;
  /** The word that it failed, or that the server holds other values. */
  alert?: PopUp;
  /** The same for all of a series, of whose failure one word tells. */
  timedOut?: unknown;
}

const awaited = shallowReactive<Awaited[]>([]);

/** What the device list is about. */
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

/** The link is renewed after a lost answer, but not under a command that may still be answered. */
let renewalDue = false;

/** Whether an answer to one of these commands is still awaited in time. */
export const isAwaited = (...commands: Command[]): boolean =>
  inTime().some(({ command }) => commands.includes(command));

/** Whether everything has the place in the lists that it has at the server: no newer one is under way, or lost. */
export const isListed = (): boolean => linked.value && !isAwaited('getAllDevices') && !inDoubt.has(ALL_DEVICES);

/** Whether the records say what a device does now: nothing is under way that may change it, or tell of a change. */
export const isCertain = (device: string): boolean =>
  linked.value &&
  !inDoubt.has(device) &&
  !inTime().some((sent) => sent.command === 'getAllDevices' || subjectsOf(sent).includes(device));

/** Whether the user has waited until the answer to a command came. */
export const isInSight = (sent: Sent | undefined): boolean => !!sent && !sent.late && !sent.quiet;

/** What this phone has asked for and still waits to hear about, so that a choice shows at once what was tapped. */
export const askedFor = <C extends Command>(command: C): Commands[C][] =>
  inTime()
    .filter((sent) => sent.command === command)
    .map(({ payload }) => payload as Commands[C]);

/** Sends a command, as soon as the link is up, and waits for its answer. Its handler gets the result again. */
export function sendSocketCmd<C extends Command>(
  command: C,
  payload: Commands[C],
  options: SendOptions<C> = {},
): Sent<C> {
  const { about = '', devices, quiet, isOneOfMany } = options;
  const { units = options.units, rewrite = (same: Commands[C]) => same } = commandForms[command] ?? {};
  const sent: Sent<C> = shallowReactive({
    command,
    // An editor may change its draft while the command is on its way.
    payload: plainCopy(rewrite(payload)),
    about,
    devices,
    quiet,
    isOneOfMany,
    list: listNumber,
  });
  useLink();
  if (answersOf(command).length) awaitAnswer(sent, { ...options, units } as SendOptions<Command>);
  // Nobody would hear that it has waited for the link for hours.
  else startTimeOut(TimeOutPeriod, () => withdraw(command, sent.payload));
  emit(command, sent.payload);
  return sent;
}

/**
 * Before something goes out: a link that is down comes up, and one that was silent has to answer. While a device list is under
 * way, or has just stayed away, its answer would come behind that, and a slow link would pass for a dead one.
 */
export function useLink(): void {
  const isListLate = isAwaited('getAllDevices') || Math.abs(Date.now() - listLostAt) < TimeOutPeriod;
  if (!linked.value || !isListLate) connectLink();
}

/** When a device list last stayed away. */
let listLostAt = 0;

/** Asks for the whole device list, without the user noticing; once more if it gets lost, and no other has come by then. */
export const askForTree = (): Sent => askForList(() => startTimeOut(LATE_ANSWER, askAgain));

function askAgain(): void {
  if (inDoubt.has(ALL_DEVICES) && !isAwaited('getAllDevices')) askForList();
}

const askForList = (ifLost?: () => void): Sent =>
  sendSocketCmd('getAllDevices', undefined, {
    about: ALL_DEVICES,
    quiet: true,
    timedOut: () => {
      listLostAt = Date.now();
      ifLost?.();
      return 'nothing';
    },
  });

/** The server answers such a request only on the link that it came on: nobody waits for it any more after that has gone. */
export function forgetTreeRequests(): void {
  for (const entry of awaited.filter(({ sent }) => sent.command === 'getAllDevices')) {
    withdraw(entry.sent.command, entry.sent.payload);
    forget(entry);
  }
}

/** Whether a command that this event may answer was sent with this user ID, so that its answer may repeat it. */
export const wasSentAs = (userId: string | undefined, event: ServerEvent): boolean =>
  awaited.some(
    ({ sent }) => answersOf(sent.command).includes(event) && (sent.payload as Reply | undefined)?.userId === userId,
  );

/** The awaited command that a message of the server answers. It is no longer awaited then, unless more must follow. */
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

/** Its answer has come all the same. The word may tell of others of a series, too, and stays until they have theirs. */
function takeBackAlert({ alert, timedOut }: Awaited): void {
  const other = awaited.find((entry) => timedOut && entry.timedOut === timedOut && entry.sent.late);
  if (other) other.alert ??= alert;
  else alert?.close();
}

/** The awaited command that a message would answer but for its values. It waits only a little longer then. */
export function takeOtherValues<E extends ServerEvent>(event: E, message: ServerEvents[E]): Sent | undefined {
  const entry = awaitedWith('otherValues', event, message);
  if (entry && !entry.isHalfway) entry.doubt ??= startTimeOut(EXACT_ANSWER, () => tellOtherValues(entry));
  return entry?.sent;
}

/** Nothing is awaited any more, as when the session ends. */
export function forgetAwaited(): void {
  [...awaited].forEach(forget);
  inDoubt.clear();
  listLostAt = 0;
}

function awaitedWith(fit: Fit, event: ServerEvent, message: unknown): Awaited | undefined {
  const fitting = awaited.filter((entry) => isDue(entry, event, message) && fitOf(event, message, entry.sent) === fit);
  return fitting.find(({ sent }) => !sent.late) ?? fitting[0];
}

/** What follows an interim answer with other values belongs to that one. */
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

/** The devices that a command is about, also among several. */
const subjectsOf = ({ about, devices = [] }: Sent): string[] => [about, ...devices];

const inTime = (): Sent[] => awaited.map(({ sent }) => sent).filter(({ late }) => !late);

function awaitAnswer(sent: Sent, options: SendOptions<Command>): void {
  const entry: Awaited = {
    sent,
    timedOut: options.timedOut,
    uncover: options.quiet ? () => {} : waitForOrder(options.waiting).end,
    timer: startTimeOut((options.units ?? 1) * TimeOutPeriod, () => timeOut(entry, options)),
  };
  awaited.push(entry);
}

/** The user is told that the command failed; a fresh link renews what the screen shows. */
function timeOut(entry: Awaited, options: SendOptions<Command>): void {
  if (entry.doubt && !entry.isHalfway) return tellOtherValues(entry);
  for (const id of subjectsOf(entry.sent)) inDoubt.add(id);
  endWait(entry);
  const then = options.timedOut?.(entry.sent);
  renewalDue ||= then !== 'nothing';
  renewWhenIdle();
  if (then === 'nothing') return;
  const text = then?.text ?? (entry.sent.quiet ? '' : Lan.timeout);
  if (text) entry.alert = errorPopUp(Lan.errorTitle, text);
}

/**
 * Neither a success nor a lost message, so the link stays. The user hears it once for a series of commands, and not for
 * one that has timed out before, and finds what the server holds on the screen.
 */
function tellOtherValues(entry: Awaited): void {
  entry.sent.outcome = 'otherValues';
  const isTold = entry.sent.late || entry.sent.quiet || popUps.some(({ props }) => props.text === words.otherValues);
  endWait(entry);
  askForTree();
  if (!isTold) entry.alert = errorPopUp(Lan.note, words.otherValues);
  renewWhenIdle();
}

/** What the user no longer waits for must not go out later. */
function endWait(entry: Awaited): void {
  const { sent } = entry;
  sent.late = true;
  entry.uncover();
  callOff(entry.timer);
  callOff(entry.doubt);
  // The phone may have slept for hours since it was due.
  entry.timer = startTimeOut(entry.timer.due + LATE_ANSWER - Date.now(), () => forget(entry));
  withdraw(sent.command, sent.payload);
}

function renewWhenIdle(): void {
  if (!renewalDue || inTime().length) return;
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
