import { makeAutoObservable, runInAction } from 'mobx'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import { type VoiceSearchService, voiceSearch } from './VoiceSearchService'

export type Voice = Pick<VoiceSearchService, keyof VoiceSearchService>

/** One phrase that a TV screen listens to: what was heard so far, and how it ends. */
export class SpokenPhrase {
  phase: 'idle' | 'listening' | 'processing' = 'idle'
  words = ''
  private readonly voice: Voice
  private readonly turns = new Latest()

  constructor(voice: Voice = voiceSearch) {
    this.voice = voice
    makeAutoObservable<this, 'voice' | 'turns'>(this, { voice: false, turns: false, isPossible: false })
  }

  /** A microphone may open by itself. */
  get isPossible(): boolean {
    return this.voice.isPossible
  }

  /** The whole phrase; empty when it was cancelled or nothing was said, undefined when nothing can be heard here. */
  async hear(): Promise<string | undefined> {
    const isWanted = this.turns.begin()
    const { voice } = this
    try {
      if (!(await voice.ensureSpeechReady())) return isWanted() ? undefined : ''
      if (!isWanted()) return ''
      this.enter('listening')
      const words = await voice.startListening(words => {
        if (isWanted()) runInAction(() => (this.words = words))
      })
      if (!isWanted()) return ''
      // A phrase may end by its length or by an error: the microphone is then still open.
      void voice.stopListeningAndGetWords()
      return words.trim() || (voice.isReady ? '' : undefined)
    } catch (error) {
      log.warn('[Voice]', error)
      return isWanted() && !voice.isReady ? undefined : ''
    } finally {
      if (isWanted()) this.enter('idle')
    }
  }

  /** Stops now; `hear` answers with the words so far. */
  finish() {
    if (this.phase !== 'listening') return
    this.phase = 'processing'
    void this.voice.stopListeningAndGetWords()
  }

  /** Gives the phrase up, also when the screen is left. */
  cancel() {
    this.turns.end()
    if (this.phase === 'idle') return
    this.enter('idle')
    void this.voice.cancelListening()
  }

  private enter(phase: SpokenPhrase['phase']) {
    this.phase = phase
    this.words = ''
  }
}
