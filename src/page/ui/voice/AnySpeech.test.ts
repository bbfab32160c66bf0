import { beforeEach, expect, test, vi } from 'vitest'
import { AnySpeech } from './AnySpeech'
import type { SpeechError, SpeechRecogniser } from './SpeechRecogniser'

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  })
  vi.stubGlobal('navigator', { onLine: true, userAgent: 'a browser' })
})

/** A fake that recognises these words immediately. Without any, it reports that it has no service. */
function recogniser(words?: string, isAvailable = true) {
  let onError: (error: SpeechError) => void
  return {
    isAvailable,
    sessions: 0,
    initialise: async (listener: (error: SpeechError) => void) => {
      onError = listener
      return isAvailable
    },
    async listen(onResult: (words: string, isFinal: boolean) => void) {
      this.sessions++
      if (words) return onResult(words, true)
      onError({ permanent: true, noService: true })
      throw new Error('no service')
    },
    stop: async () => {},
    cancel: async () => {},
  } satisfies SpeechRecogniser & { sessions: number }
}

test('asks a browser without a speech service only once, and transcribes a recording instead', async () => {
  const own = recogniser()
  const recorded = recogniser('la casa de papel')
  const told = vi.fn()
  const heard: string[] = []
  for (let start = 1; start <= 2; start++) {
    const speech = new AnySpeech(own, recorded)
    await speech.initialise(told)
    await speech.listen(words => heard.push(words))
    expect(recorded.sessions).toBe(start)
  }
  expect(own.sessions).toBe(1)
  expect(heard).toEqual(['la casa de papel', 'la casa de papel'])
  expect(told).not.toHaveBeenCalled()
})

test('asks a service that was out of reach again if there is no alternative', async () => {
  const own = recogniser()
  const speech = new AnySpeech(own, recogniser('', false))
  const told = vi.fn()
  await speech.initialise(told)
  await expect(speech.listen(() => {})).rejects.toThrow()
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ permanent: true }))
  own.listen = recogniser('el faro').listen
  const heard = vi.fn()
  await speech.listen(heard)
  expect(heard).toHaveBeenCalledWith('el faro', true)
})
