const LONGEST_TIMER = 2 ** 31 - 1;

interface Appointment {
  at: number;
  action: () => void;
}

/**
 * The time of a world, for all that happens there. It runs by itself and can be moved ahead; what falls due on the way
 * happens in order.
 */
export class Clock {
  private ahead: number;
  private held: number | undefined;
  private appointments: Appointment[] = [];
  private alarm: NodeJS.Timeout | undefined;

  constructor(start = Date.now()) {
    this.ahead = start - Date.now();
  }

  now(): number {
    return this.held ?? Date.now() + this.ahead;
  }

  /** Does something at a time. Returns a function that cancels it. */
  at(time: number, action: () => void): () => void {
    const appointment = { at: time, action };
    this.appointments.push(appointment);
    this.appointments.sort((one, other) => one.at - other.at);
    this.setAlarm();
    return () => {
      this.appointments = this.appointments.filter((other) => other !== appointment);
    };
  }

  after(ms: number, action: () => void): () => void {
    return this.at(this.now() + ms, action);
  }

  /** Stops running by itself; `advance` still moves it. */
  hold(): void {
    this.held = this.now();
  }

  /** Moves ahead by `ms`, or only until `enough` is true. Returns how many ms have passed. */
  advance(ms: number, enough = () => false): number {
    const wasRunning = this.held === undefined;
    const start = this.now();
    const end = start + ms;
    this.held = start;
    try {
      while (this.held < end && !enough()) {
        const next = this.appointments[0]?.at ?? end;
        this.held = Math.min(end, Math.max(this.held, next));
        this.keepAppointments();
      }
      return this.held - start;
    } finally {
      this.ahead = this.held - Date.now();
      if (wasRunning) this.held = undefined;
      this.setAlarm();
    }
  }

  stop(): void {
    this.appointments = [];
    clearTimeout(this.alarm);
  }

  private keepAppointments(): void {
    while (this.appointments[0] && this.appointments[0].at <= this.now()) {
      this.appointments.shift()!.action();
    }
  }

  private setAlarm(): void {
    clearTimeout(this.alarm);
    if (!this.appointments[0]) return;
    const wait = Math.min(LONGEST_TIMER, Math.max(0, this.appointments[0].at - this.now()));
    this.alarm = setTimeout(() => {
      try {
        this.keepAppointments();
      } catch (error) {
        console.error('The local cloud failed at an appointment:', error);
      }
      this.setAlarm();
    }, wait);
    this.alarm.unref();
  }
}
