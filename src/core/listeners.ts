import { RpcTarget } from 'capnweb'

/** Held by a subscriber, perhaps in another process. Disposing it or losing the connection ends the subscription. */
export class Subscription extends RpcTarget {
  #end?: () => void

  constructor(end: () => void) {
    super()
    this.#end = end
  }

  [Symbol.dispose]() {
    this.#end?.()
    this.#end = undefined
  }
}

type Listener<T> = (value: T) => unknown
type Callback<T> = Listener<T> & { dup?: () => Callback<T>; [Symbol.dispose]?: () => void }

/**
 * Callbacks from a window, another thread or our own code. Each is called until its subscription ends or a call
 * rejects.
 */
export class Listeners<T> {
  #kept = new Set<Callback<T>>()

  add(listener: Listener<T>): Subscription {
    // A callback from another process is only valid during the call, so keep a copy.
    const kept: Callback<T> = (listener as Callback<T>).dup?.() ?? ((value: T) => listener(value))
    this.#kept.add(kept)
    return new Subscription(() => this.#drop(kept))
  }

  emit(value: T) {
    for (const listener of [...this.#kept]) {
      // Drops a listener whose call rejects: its window has probably closed.
      Promise.resolve(listener(value)).catch(() => this.#drop(listener))
    }
  }

  get size() {
    return this.#kept.size
  }

  #drop(listener: Callback<T>) {
    if (this.#kept.delete(listener)) listener[Symbol.dispose]?.()
  }
}

/** Keeps a listener and calls it with everything from `source` until the subscription ends. */
export function relay<T>(
  listener: Listener<T>,
  source: (tell: (value: T) => void) => Disposable,
): Subscription {
  const told = new Listeners<T>()
  const kept = told.add(listener)
  const heard = source(value => told.emit(value))
  return new Subscription(() => {
    heard[Symbol.dispose]()
    kept[Symbol.dispose]()
  })
}
