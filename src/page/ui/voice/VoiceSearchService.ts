import { type Clock, systemClock } from '../../../core/clock'
import { AnySpeech } from './AnySpeech'
import { RecordedSpeech } from './RecordedSpeech'
import { BrowserSpeechRecogniser, type SpeechRecogniser } from './SpeechRecogniser'

const longestSessionMs = 12_000
/**
 * Set when speech recognition fails because there is no microphone, no permission to use it or no speech service.
 * Removed when words are recognised again.
 */
const nothingHearsKey = 'nothingHears'

interface Session {
  words: string
  isOver: boolean
  result: Promise<string>
  /** Only the first call counts. */
  finish: (words: string) => void
}

/** Turns a spoken phrase into text, for every microphone in the player. A new session replaces the previous one. */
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

  /**
   * False if speech recognition is unavailable, or failed permanently last time. Check it before opening a microphone
   * automatically.
   */
  get isPossible(): boolean {
    return this.#recogniser.isAvailable && localStorage.getItem(nothingHearsKey) === null
  }

  /** True once the recogniser is initialised, until an error occurs that the user must be told about. */
  get isReady(): boolean {
    return this.#isReady && this.#recogniser.isAvailable
  }

  async ensureSpeechReady(): Promise<boolean> {
    if (this.isReady) return true
    this.#isReady = false
    try {
      this.#isReady = await this.#recogniser.initialise(({ permanent, isPhraseLost }) => {
        if (permanent || isPhraseLost) this.#isReady = false
        if (permanent) localStorage.setItem(nothingHearsKey, 'true')
        this.#finish()
      })
    } catch {
      // If initialisation fails, speech recognition is unavailable, whatever the reason.
    }
    return this.#isReady
  }

  /**
   * Listens for a phrase and returns its words, or '' if there are none. `onWords` receives all words so far each time
   * more are recognised. Afterwards, unless the session was cancelled, the caller has to call
   * `stopListeningAndGetWords`, because the microphone may still be open. Throws if speech recognition is unavailable,
   * and may throw if the microphone can't be opened.
   */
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
    // Ending the phrase doesn't wait for a microphone that is still opening.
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

  /** Ends the session without a result: its caller gets an empty string. */
  async cancelListening() {
    const cancelled = this.#session
    // Ignores anything heard from now on.
    this.#begin()
    await this.#recogniser.cancel()
    cancelled.finish('')
  }

  /**
   * Ends a phrase that has reached the time limit. If there are no words yet, this also stops the recogniser, because
   * it may be one that records the phrase and only transcribes it once it is stopped.
   */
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

/** For browsers without a speech service. The page sets its transcriber at start-up. */
export const recordedSpeech = new RecordedSpeech()

/** One recogniser for the whole window. */
export const voiceSearch = new VoiceSearchService(
  new AnySpeech(new BrowserSpeechRecogniser(), recordedSpeech),
)
