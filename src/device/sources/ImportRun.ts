import { importErrorFrom } from './importErrorFrom'

/** The life of one import: dropping it ends its downloads at once; what it was just putting in place is finished. */
export class ImportRun implements Disposable {
  readonly #stop = new AbortController()
  readonly #onEnd: () => void
  #steps: Promise<unknown> = Promise.resolve()

  constructor(onEnd: () => void) {
    this.#onEnd = onEnd
  }

  get signal(): AbortSignal {
    return this.#stop.signal
  }

  /** Steps never overlap, whatever the page asks for. They fail with an `ImportError`, or because they were ended. */
  step<Result>(work: () => Promise<Result>): Promise<Result> {
    const done = this.#steps.then(async () => {
      this.signal.throwIfAborted()
      try {
        return await work()
      } catch (error) {
        this.signal.throwIfAborted()
        throw importErrorFrom(error)
      }
    })
    this.#steps = done.catch(() => {})
    return done
  }

  [Symbol.dispose]() {
    if (this.signal.aborted) return
    this.#stop.abort()
    this.#steps.then(this.#onEnd)
  }
}
