import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import { isFirstPageCovered, replaceSnackBar } from '../routes'
import { type VoiceSearchService, voiceSearch } from './VoiceSearchService'

type Voice = Pick<VoiceSearchService, keyof VoiceSearchService>

const failureText = 'No se pudo iniciar el reconocimiento de voz.'

/** The microphone of a search field: one tap starts it, the next one stops it and keeps what was heard. */
export class VoiceInput {
  isListening = false
  readonly #onWords: (words: string) => void
  readonly #voice: Voice
  readonly #turns = new Latest()

  /** `onWords` receives an empty text when listening starts, and all words so far each time more are recognised. */
  constructor(onWords: (words: string) => void, voice: Voice = voiceSearch) {
    this.#onWords = onWords
    this.#voice = voice
    makeAutoObservable(this, {}, { autoBind: true })
  }

  async toggle() {
    if (this.isListening) return this.finish()
    const isWanted = this.#turns.begin()
    this.isListening = true
    // Opening a title's page counts as leaving the search.
    const stopWatching = reaction(isFirstPageCovered, isCovered => isCovered && this.leave())
    try {
      if (!(await this.#voice.ensureSpeechReady())) throw new Error('Speech recognition is not available')
      if (!isWanted()) return
      this.#onWords('')
      replaceSnackBar('Escuchando... pulsa de nuevo para terminar.', { icon: 'microphone', durationMs: 2000 })
      const words = await this.#voice.startListening(words => isWanted() && this.#onWords(words))
      if (!isWanted()) return
      if (!words && !this.#voice.isReady) throw new Error('Speech recognition ended early')
      // Closes the microphone, which may still be open.
      await this.finish()
    } catch (error) {
      if (!isWanted()) return
      log.warn('[Voice]', error)
      runInAction(() => (this.isListening = false))
      replaceSnackBar(failureText)
    } finally {
      stopWatching()
    }
  }

  /** Cancels listening. Call it when the user leaves the screen. */
  leave() {
    if (!this.isListening) return
    this.#turns.end()
    this.isListening = false
    void this.#voice.cancelListening()
  }

  private async finish() {
    const isWanted = this.#turns.begin()
    const words = await this.#voice.stopListeningAndGetWords()
    if (!isWanted()) return
    runInAction(() => (this.isListening = false))
    // If a player opens while the user speaks, the result is empty. The words already in the search field must stay.
    if (words) this.#onWords(words)
    else if (!this.#voice.isReady) replaceSnackBar(failureText)
  }
}
