import type { SpeechError, SpeechRecogniser } from './SpeechRecogniser'

/** Stores which browser turned out to have a speech interface without a service behind it. */
const missingServiceKey = 'speechServiceMissing'

/** The browser's own recogniser, or the second one if that has no service, as in many builds of Chromium. */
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
      // Errors that arrive after the switch no longer matter.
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

  /** The service may only have been out of reach, so without a second recogniser it is always asked again. */
  get #asksOwn(): boolean {
    const isMissing = localStorage.getItem(missingServiceKey) === navigator.userAgent
    return this.#own.isAvailable && !(isMissing && this.#second.isAvailable)
  }
}
