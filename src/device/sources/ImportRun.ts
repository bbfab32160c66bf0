import { importErrorFrom } from './importErrorFrom'

/**
 * Runs the steps of one import. Disposing it stops its downloads immediately. If it is already replacing the old items,
 * it completes that first.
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

  /**
   * Runs a step once the previous one has ended, so that steps never overlap, whatever the page requests. Fails with an
   * `ImportError`, or with an `AbortError` if the import was disposed.
   */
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
