/** A timer that also counts the time that the phone sleeps. Its own stand still then, and would go on hours later. */
export interface TimeOut {
  due: number;
  timer: ReturnType<typeof setTimeout>;
  end: () => void;
}

const running = new Set<TimeOut>();

export function startTimeOut(ms: number, act: () => void): TimeOut {
  const end = () => {
    callOff(timeOut);
    act();
  };
  const timeOut: TimeOut = { due: Date.now() + ms, timer: setTimeout(end, ms), end };
  running.add(timeOut);
  return timeOut;
}

export function callOff(timeOut: TimeOut | undefined): void {
  if (!timeOut) return;
  clearTimeout(timeOut.timer);
  running.delete(timeOut);
}

/** Ends what has become due while the phone slept. */
export function endOverdue(): void {
  for (const { due, end } of running) if (due <= Date.now()) end();
}
