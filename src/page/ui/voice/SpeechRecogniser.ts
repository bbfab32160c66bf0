import { deviceLocale } from '../../window/language'

export interface SpeechError {
  /** True if a retry won't help until something else has changed. */
  permanent: boolean
  /** True if a recorded phrase couldn't be transcribed. The user must be told, but the next phrase may succeed. */
  isPhraseLost?: boolean
  /** True if there is no service that could recognise anything. */
  noService?: boolean
}

/** Turns speech into words, one session at a time. */
export interface SpeechRecogniser {
  /**
   * Returns whether speech can be recognised here. From then on, `onError` is called when a session fails, including
   * when the microphone can't be opened. Some recognisers also call it when a session ends normally.
   */
  initialise(onError: (error: SpeechError) => void): Promise<boolean>
  readonly isAvailable: boolean
  /** Resolves when the microphone is open, rejects if it can't be opened. `onResult` receives all words so far. */
  listen(onResult: (words: string, isFinal: boolean) => void): Promise<void>
  /** Ends the session, even if it is still opening. Resolves after the last words have been reported. */
  stop(): Promise<void>
  /** Ends the session, even if it is still opening, without reporting any more words. */
  cancel(): Promise<void>
}

interface RecognitionResult extends ArrayLike<{ transcript: string }> {
  isFinal: boolean
}

/** The parts of the browser's own recogniser used here. Not every browser has one. */
interface Recognition extends EventTarget {
  lang: string
  interimResults: boolean
  start(): void
  stop(): void
  abort(): void
}

declare global {
  var webkitSpeechRecognition: (new () => Recognition) | undefined
}

const serviceErrors = new Set(['service-not-allowed', 'network'])
const permanentErrors = new Set(['not-allowed', 'audio-capture', ...serviceErrors])

export class BrowserSpeechRecogniser implements SpeechRecogniser {
  #recognition?: Recognition
  #onError: (error: SpeechError) => void = () => {}

  get isAvailable(): boolean {
    return globalThis.webkitSpeechRecognition !== undefined
  }

  async initialise(onError: (error: SpeechError) => void) {
    this.#onError = onError
    return this.isAvailable
  }

  listen(onResult: (words: string, isFinal: boolean) => void): Promise<void> {
    this.#recognition?.abort()
    const recognition = new globalThis.webkitSpeechRecognition!()
    this.#recognition = recognition
    recognition.lang = deviceLocale()
    recognition.interimResults = true
    const isCurrent = () => this.#recognition === recognition

    recognition.addEventListener('result', event => {
      const results = [
        ...(event as unknown as { results: ArrayLike<RecognitionResult> & Iterable<RecognitionResult> })
          .results,
      ]
      const words = results.map(result => result[0]?.transcript ?? '').join('')
      if (isCurrent())
        onResult(
          words,
          results.every(result => result.isFinal),
        )
    })
    return new Promise((resolve, reject) => {
      recognition.addEventListener('audiostart', () => resolve())
      recognition.addEventListener('error', event => {
        const { error } = event as unknown as { error: string }
        reject(new Error(`Speech recognition: ${error}`))
        if (isCurrent())
          this.#onError({ permanent: permanentErrors.has(error), noService: serviceErrors.has(error) })
      })
      recognition.addEventListener('end', () => {
        reject(new Error('Speech recognition ended'))
        if (!isCurrent()) return
        this.#recognition = undefined
        // After silence, recognition ends without a final result. Reporting this as an error ends the phrase.
        this.#onError({ permanent: false })
      })
      recognition.start()
    })
  }

  async stop() {
    await this.#end(recognition => recognition.stop())
  }

  async cancel() {
    await this.#end(recognition => recognition.abort())
  }

  async #end(end: (recognition: Recognition) => void) {
    const recognition = this.#recognition
    if (!recognition) return
    const ended = new Promise(resolve => recognition.addEventListener('end', resolve, { once: true }))
    end(recognition)
    await ended
  }
}
