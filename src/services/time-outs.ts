import { attempt } from './attempt';

/** A timer that also counts the time that the phone sleeps. The phone's own timers stand still then, and go off hours late. */
export interface TimeOut {
  due: number;
  timer: ReturnType<typeof setTimeout>;
  end: () => void;
}

/** A timer that goes off later than this has slept, in ms. */
const PUNCTUAL = 500;

/** How long a phone that has woken may take to hand over what has come in meanwhile, in ms. */
const CATCHING_UP = 1000;

const running = new Set<TimeOut>();

/** The link is asked whether it works, and what comes in has to wait. */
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

/** None ends before `endOverdue` is called: the answer may be among what waits to be heard. */
export const holdTimeOuts = (): void => void (areHeld = true);

/** Ends what has become due while the phone slept, or while time-outs were held. */
export function endOverdue(): void {
  areHeld = false;
  for (const { due, end } of running) if (due <= Date.now()) attempt(end);
}
