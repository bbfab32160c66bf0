import { makeAutoObservable, observableShallow, runInAction } from 'mobx'
import type { IconName } from '../icons/icons'

export interface SnackBarOptions {
  icon?: IconName
  /** Something went wrong with what was typed or asked for: red. */
  error?: boolean
  durationMs?: number
  /** A colour of its own. */
  background?: string
  action?: { label: string; onSelect: () => void }
}

export interface SnackBar extends SnackBarOptions {
  id: number
  text: string
}

/** One bar at a time; the others wait for their turn. */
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

/** Shows the text when the bars before it have had their time. */
export const showSnackBar = (text: string, options: SnackBarOptions = {}): void =>
  snackBars.add({ text, ...options })

/** Shows the text at once, in place of the current bar and of those that wait. */
export const replaceSnackBar = (text: string, options: SnackBarOptions = {}): void =>
  snackBars.replace({ text, ...options })

export const hideSnackBar = (): void => {
  if (snackBars.current) snackBars.next()
}

/** Another try has begun: what went wrong with the last one would be read as a word about this one. */
export const hideErrorSnackBar = (): void => {
  if (snackBars.current?.error) snackBars.next()
}
