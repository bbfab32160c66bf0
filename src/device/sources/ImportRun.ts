import { importErrorFrom } from './importErrorFrom'

/**
 * The life of one import. Disposing it stops its downloads immediately; items that are just being replaced are
 * finished.
 */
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

  /** Steps never overlap, whatever the page requests. They fail with an `ImportError`, or because the import ended. */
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
