/** The current time and timers: `systemClock` in the running program, `ManualClock` in tests. */
export interface Clock {
  /** Milliseconds since 1970. */
  now(): number
  /** Runs the action once; disposing the timer cancels it. */
  after(delayMs: number, action: () => void): Disposable
  /** Runs the action repeatedly; disposing the timer stops it. */
  every(intervalMs: number, action: () => void): Disposable
}

export const systemClock: Clock = {
  now: () => Date.now(),
  after(delayMs, action) {
    const timer = setTimeout(action, delayMs)
    return { [Symbol.dispose]: () => clearTimeout(timer) }
  },
  every(intervalMs, action) {
    const timer = setInterval(action, intervalMs)
    return { [Symbol.dispose]: () => clearInterval(timer) }
  },
}

/** Resolves after the delay. Fails with the signal's reason if the signal is aborted first. */
export function sleep(clock: Clock, delayMs: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const cancel = () => {
      timer[Symbol.dispose]()
      reject(signal!.reason)
    }
    const timer = clock.after(delayMs, () => {
      signal?.removeEventListener('abort', cancel)
      resolve()
    })
    signal?.addEventListener('abort', cancel, { once: true })
  })
}

/** Fails with a `TimeoutError` if the work takes longer than the limit. The work itself continues. */
export function withTimeout<T>(clock: Clock, limitMs: number, work: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = clock.after(limitMs, () => reject(new TimeoutError(limitMs)))
    work.then(resolve, reject).finally(() => timer[Symbol.dispose]())
  })
}

export class TimeoutError extends Error {
  override name = 'TimeoutError'

  constructor(limitMs: number) {
    super(`No answer within ${limitMs / 1000} s`)
  }
}

/** Runs one action after a delay. Starting the timer again cancels the previous action. */
export class SingleTimer {
  #timer?: Disposable

  constructor(private readonly clock: Clock) {}

  get isRunning(): boolean {
    return this.#timer !== undefined
  }

  start(delayMs: number, action: () => void) {
    this.stop()
    this.#timer = this.clock.after(delayMs, () => {
      this.#timer = undefined
      action()
    })
  }

  stop() {
    this.#timer?.[Symbol.dispose]()
    this.#timer = undefined
  }
}

interface Timer {
  due: number
  action: () => void
  intervalMs?: number
}

/** A clock for tests: time stands still until it is advanced, and timers run in the order they fall due. */
export class ManualClock implements Clock {
  #now: number
  #timers = new Set<Timer>()

  constructor(now: number | string = '2026-03-14T20:30:00Z') {
    this.#now = new Date(now).getTime()
  }

  now() {
    return this.#now
  }

  after(delayMs: number, action: () => void) {
    return this.#add({ due: this.#now + Math.max(0, delayMs), action })
  }

  every(intervalMs: number, action: () => void) {
    return this.#add({ due: this.#now + intervalMs, action, intervalMs })
  }

  advance(ms: number) {
    const end = this.#now + ms
    for (let timer = this.#next(end); timer; timer = this.#next(end)) {
      this.#now = timer.due
      if (timer.intervalMs) timer.due += timer.intervalMs
      else this.#timers.delete(timer)
      timer.action()
    }
    this.#now = end
  }

  /**
   * Like `advance`, but lets promises settle between timers, for code that awaits between them. Timers due at the same
   * moment still run together.
   */
  async advanceSettled(ms: number) {
    const end = this.#now + ms
    await settle()
    for (let timer = this.#next(end); timer; timer = this.#next(end)) {
      this.advance(timer.due - this.#now)
      await settle()
    }
    this.advance(end - this.#now)
  }

  #add(timer: Timer): Disposable {
    this.#timers.add(timer)
    return { [Symbol.dispose]: () => void this.#timers.delete(timer) }
  }

  #next(end: number): Timer | undefined {
    let next: Timer | undefined
    for (const timer of this.#timers) {
      if (timer.due <= end && (!next || timer.due < next.due)) next = timer
    }
    return next
  }
}

/** Lets chains of promises settle, without waiting in real time. */
async function settle() {
  for (let turn = 0; turn < 20; turn++) await Promise.resolve()
}
