import type { SpeechError, SpeechRecogniser } from './SpeechRecogniser'

/** Stores the user agent of a browser whose speech interface turned out to have no service behind it. */
const missingServiceKey = 'speechServiceMissing'

/**
 * Uses the browser's own recogniser, or the second one if the browser has no speech service, as in many builds of
 * Chromium.
 */
export class AnySpeech implements SpeechRecogniser {
  readonly #own: SpeechRecogniser
  readonly #second: SpeechRecogniser
  #current: SpeechRecogniser
  #onError: (error: SpeechError) => void = () => {}
  /** Continues with the second recogniser. Only set until something is heard. */
  #takeOver?: () => Promise<void>

  constructor(own: SpeechRecogniser, second: SpeechRecogniser) {
    this.#own = own
    this.#second = second
    this.#current = own
  }

  get isAvailable(): boolean {
    return this.#own.isAvailable || this.#second.isAvailable
  }

  async initialise(onError: (error: SpeechError) => void) {
    this.#onError = onError
    await this.#second.initialise(error => this.#onError(error))
    await this.#own.initialise(error => {
      // Ignores errors that arrive after the switch to the second recogniser.
      if (this.#current !== this.#own) return
      if (!error.noService || !this.#takeOver) return this.#onError(error)
      void this.#takeOver().catch(() => this.#onError(error))
    })
    return this.isAvailable
  }

  async listen(onResult: (words: string, isFinal: boolean) => void) {
    const listenAgain = async () => {
      this.#takeOver = undefined
      if (navigator.onLine) localStorage.setItem(missingServiceKey, navigator.userAgent)
      if (!this.#second.isAvailable) throw new Error('Speech recognition is not available')
      this.#current = this.#second
      await this.#second.listen(onResult)
    }
    if (!this.#asksOwn) return listenAgain()
    this.#current = this.#own
    let takenOver: Promise<void> | undefined
    this.#takeOver = () => (takenOver ??= listenAgain())
    try {
      await this.#own.listen((words, isFinal) => {
        this.#takeOver = undefined
        localStorage.removeItem(missingServiceKey)
        onResult(words, isFinal)
      })
    } catch (error) {
      if (!takenOver) throw error
      await takenOver
    }
  }

  stop() {
    this.#takeOver = undefined
    return this.#current.stop()
  }

  cancel() {
    this.#takeOver = undefined
    return this.#current.cancel()
  }

  /**
   * Whether to use the browser's own recogniser. Without a second one, it is used even if its service was missing last
   * time, because the service may only have been out of reach.
   */
  get #asksOwn(): boolean {
    const isMissing = localStorage.getItem(missingServiceKey) === navigator.userAgent
    return this.#own.isAvailable && !(isMissing && this.#second.isAvailable)
  }
}
