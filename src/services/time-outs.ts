import { attempt } from './attempt';

/** A timer that also counts the time that the phone sleeps: the phone's own timers stand still then. */
export interface TimeOut {
  due: number;
  timer: ReturnType<typeof setTimeout>;
  end: () => void;
}

/** If a timer goes off more than so many ms late, the phone has slept. */
const PUNCTUAL = 500;

/** How long a phone that has woken may take to hand over what has come in meanwhile, in ms. */
const CATCHING_UP = 1000;

const running = new Set<TimeOut>();

/** Whether no time-out may end now, because incoming messages are held back while the link is tested. */
let areHeld = false;

export function startTimeOut(ms: number, act: () => void): TimeOut {
  const end = () => {
    callOff(timeOut);
    act();
  };
  const endUnlessHeld = () => {
    if (areHeld) tryLater();
    else end();
  };
  const tryLater = () => (timeOut.timer = setTimeout(endUnlessHeld, CATCHING_UP));
  const goOff = () => {
    if (Date.now() < timeOut.due + PUNCTUAL) endUnlessHeld();
    else tryLater();
  };
  const timeOut: TimeOut = { due: Date.now() + ms, timer: setTimeout(goOff, ms), end };
  running.add(timeOut);
  return timeOut;
}

export function callOff(timeOut: TimeOut | undefined): void {
  if (!timeOut) return;
  clearTimeout(timeOut.timer);
  running.delete(timeOut);
}

/** Lets no time-out end until `endOverdue` is called: its answer may be among the messages that are held back. */
export const holdTimeOuts = (): void => void (areHeld = true);

/** Ends the time-outs that became due while the phone slept, or while they were held. */
export function endOverdue(): void {
  areHeld = false;
  for (const { due, end } of running) if (due <= Date.now()) attempt(end);
}
