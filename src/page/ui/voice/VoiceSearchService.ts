import { type Clock, systemClock } from '../../../core/clock'
import { AnySpeech } from './AnySpeech'
import { RecordedSpeech } from './RecordedSpeech'
import { BrowserSpeechRecogniser, type SpeechRecogniser } from './SpeechRecogniser'

const longestSessionMs = 12_000
/** Set where nothing could hear, for want of a microphone or a service, until something does. */
const nothingHearsKey = 'nothingHears'

interface Session {
  words: string
  isOver: boolean
  result: Promise<string>
  /** The first call counts. */
  finish: (words: string) => void
}

/** Turns one spoken phrase into text, for every microphone of the player: a new session takes over from the last. */
export class VoiceSearchService {
  readonly #recogniser: SpeechRecogniser
  readonly #clock: Clock
  #isReady = false
  #session = newSession()
  #limit?: Disposable

  constructor(recogniser: SpeechRecogniser, clock: Clock = systemClock) {
    this.#recogniser = recogniser
    this.#clock = clock
  }

  /** False where nothing can hear, or nothing could at the last try: to be asked before a microphone opens by itself. */
  get isPossible(): boolean {
    return this.#recogniser.isAvailable && localStorage.getItem(nothingHearsKey) === null
  }

  /** False after an error that a new attempt alone won't mend. */
  get isReady(): boolean {
    return this.#isReady && this.#recogniser.isAvailable
  }

  async ensureSpeechReady(): Promise<boolean> {
    if (this.isReady) return true
    this.#isReady = false
    try {
      this.#isReady = await this.#recogniser.initialise(({ permanent }) => {
        if (permanent) {
          this.#isReady = false
          localStorage.setItem(nothingHearsKey, 'true')
        }
        this.#finish()
      })
    } catch {
      // Not available, whatever the reason.
    }
    return this.#isReady
  }

  /** The words of the phrase, maybe none; `onWords` hears them while they are spoken. The caller then stops it. */
  async startListening(onWords: (words: string) => void): Promise<string> {
    const session = this.#begin()
    if (!(await this.ensureSpeechReady())) {
      throw new Error('Reconocimiento de voz no disponible en este dispositivo.')
    }
    if (session !== this.#session || session.isOver) return session.result
    this.#limit = this.#clock.after(longestSessionMs, () => this.#endAtLimit(session))
    const opening = this.#recogniser.listen((heard, isFinal) => {
      if (session !== this.#session) return
      const words = heard.trim()
      if (words) {
        localStorage.removeItem(nothingHearsKey)
        session.words = words
        onWords(words)
      }
      if (isFinal) this.#finish()
    })
    // Who ends the phrase doesn't wait for a microphone that is still opening.
    await Promise.race([opening, session.result])
    return session.result
  }

  /** Ends the session with the words heard so far. */
  async stopListeningAndGetWords(): Promise<string> {
    const session = this.#session
    this.#limit?.[Symbol.dispose]()
    await this.#recogniser.stop()
    session.finish(session.words)
    return session.result
  }

  /** Ends the session without a result: whoever waits for it gets an empty text. */
  async cancelListening() {
    const cancelled = this.#session
    // Nothing that is still heard counts.
    this.#begin()
    await this.#recogniser.cancel()
    cancelled.finish('')
  }

  /** What was only recorded is still to be written down. */
  #endAtLimit(session: Session) {
    if (session.words) this.#finish()
    else void this.stopListeningAndGetWords()
  }

  #begin(): Session {
    this.#limit?.[Symbol.dispose]()
    this.#session = newSession()
    return this.#session
  }

  #finish() {
    this.#limit?.[Symbol.dispose]()
    this.#session.finish(this.#session.words)
  }
}

function newSession(): Session {
  const session = { words: '', isOver: false } as Session
  session.result = new Promise<string>(resolve => {
    session.finish = words => {
      session.isOver = true
      resolve(words)
    }
  })
  return session
}

/** For browsers without a service of their own; the start of the page gives it its transcriber. */
export const recordedSpeech = new RecordedSpeech()

/** One recogniser for the whole window. */
export const voiceSearch = new VoiceSearchService(
  new AnySpeech(new BrowserSpeechRecogniser(), recordedSpeech),
)
