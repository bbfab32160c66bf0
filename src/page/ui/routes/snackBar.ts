import { makeAutoObservable, observableShallow, runInAction } from 'mobx'
import type { IconName } from '../icons/icons'

export interface SnackBarOptions {
  icon?: IconName
  /** Makes the message red, with an error icon by default. */
  error?: boolean
  durationMs?: number
  background?: string
  action?: { label: string; onSelect: () => void }
}

export interface SnackBar extends SnackBarOptions {
  id: number
  text: string
}

/** Shows one message at a time; the others wait for their turn. */
class SnackBars {
  queue: SnackBar[] = []
  #lastId = 0
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor() {
    makeAutoObservable(this, {
      queue: observableShallow,
    })
  }

  get current(): SnackBar | undefined {
    return this.queue[0]
  }

  add(bar: Omit<SnackBar, 'id'>) {
    this.queue.push({ ...bar, id: ++this.#lastId })
    if (this.queue.length === 1) this.startTimer()
  }

  replace(bar: Omit<SnackBar, 'id'>) {
    this.queue = []
    this.add(bar)
  }

  next() {
    this.queue.shift()
    this.startTimer()
  }

  private startTimer() {
    clearTimeout(this.#timer)
    if (this.current)
      this.#timer = setTimeout(() => runInAction(() => this.next()), this.current.durationMs ?? 4000)
  }
}

export const snackBars = new SnackBars()

/** Shows the text after all messages that are already waiting. */
export const showSnackBar = (text: string, options: SnackBarOptions = {}): void =>
  snackBars.add({ text, ...options })

/** Shows the text immediately, instead of the current message and any waiting ones. */
export const replaceSnackBar = (text: string, options: SnackBarOptions = {}): void =>
  snackBars.replace({ text, ...options })

export const hideSnackBar = (): void => {
  if (snackBars.current) snackBars.next()
}

/**
 * Hides the current message if it is an error. Call this when the user tries again: otherwise the old error would seem
 * to be about the new attempt.
 */
export const hideErrorSnackBar = (): void => {
  if (snackBars.current?.error) snackBars.next()
}
