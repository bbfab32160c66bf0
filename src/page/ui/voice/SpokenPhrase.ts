import { makeAutoObservable, runInAction } from 'mobx'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import { type VoiceSearchService, voiceSearch } from './VoiceSearchService'

export type Voice = Pick<VoiceSearchService, keyof VoiceSearchService>

/** A phrase that the user speaks: its current phase, the words heard so far, and the whole phrase at the end. */
export class SpokenPhrase {
  phase: 'idle' | 'listening' | 'processing' = 'idle'
  words = ''
  readonly #voice: Voice
  readonly #turns = new Latest()

  constructor(voice: Voice = voiceSearch) {
    this.#voice = voice
    makeAutoObservable(this, { isPossible: false })
  }

  /** Whether the microphone may open automatically. */
  get isPossible(): boolean {
    return this.#voice.isPossible
  }

  /**
   * Listens, and returns the whole phrase: empty if it was cancelled or nothing was recognised; undefined if speech
   * recognition is unavailable, or a recorded phrase couldn't be transcribed.
   */
  async hear(): Promise<string | undefined> {
    const isWanted = this.#turns.begin()
    const voice = this.#voice
    try {
      if (!(await voice.ensureSpeechReady())) return isWanted() ? undefined : ''
      if (!isWanted()) return ''
      this.enter('listening')
      const words = await voice.startListening(words => {
        if (isWanted()) runInAction(() => (this.words = words))
      })
      if (!isWanted()) return ''
      // Closes the microphone, which stays open if the phrase ended because of its length or an error.
      void voice.stopListeningAndGetWords()
      return words.trim() || (voice.isReady ? '' : undefined)
    } catch (error) {
      log.warn('[Voice]', error)
      return isWanted() && !voice.isReady ? undefined : ''
    } finally {
      if (isWanted()) this.enter('idle')
    }
  }

  /** Stops now; `hear` then returns the words so far. */
  finish() {
    if (this.phase !== 'listening') return
    this.phase = 'processing'
    void this.#voice.stopListeningAndGetWords()
  }

  /** Cancels the phrase. Call it when the screen closes, too. */
  cancel() {
    this.#turns.end()
    if (this.phase === 'idle') return
    this.enter('idle')
    void this.#voice.cancelListening()
  }

  private enter(phase: SpokenPhrase['phase']) {
    this.phase = phase
    this.words = ''
  }
}
