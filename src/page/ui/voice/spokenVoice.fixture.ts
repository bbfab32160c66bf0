import type { Voice } from './SpokenPhrase'

/** A fake microphone: the test provides the words. */
export function spokenVoice(canHear = true) {
  let tell: (words: string) => void = () => {}
  let finish: (words: string) => void = () => {}
  let heard = ''
  const settled = () => new Promise<void>(resolve => setTimeout(resolve))
  const voice = {
    sessions: 0,
    isReady: canHear,
    isPossible: true,
    ensureSpeechReady: async () => canHear,
    startListening(onWords: (words: string) => void) {
      voice.sessions++
      heard = ''
      tell = onWords
      return new Promise<string>(resolve => (finish = resolve))
    },
    async stopListeningAndGetWords() {
      finish(heard)
      return heard
    },
    async cancelListening() {},
    /** Resolves when the microphone is open. */
    listening: settled,
    hear(words: string) {
      heard = words
      tell(words)
    },
    async end(words: string) {
      finish(words)
      await settled()
    },
  }
  return voice satisfies Voice
}
