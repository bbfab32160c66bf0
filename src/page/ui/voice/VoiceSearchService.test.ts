import { beforeEach, expect, test, vi } from 'vitest'
import { ManualClock } from '../../../core/clock'
import type { SpeechError, SpeechRecogniser } from './SpeechRecogniser'
import { VoiceSearchService } from './VoiceSearchService'

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  })
})

/** Hears whatever the test says. */
class FakeRecogniser implements SpeechRecogniser {
  isAvailable = true
  isListening = false
  initialised = 0
  say: (words: string, isFinal?: boolean) => void = () => {}
  fail: (error: SpeechError) => void = () => {}

  async initialise(onError: (error: SpeechError) => void) {
    this.initialised++
    this.fail = onError
    return this.isAvailable
  }

  async listen(onResult: (words: string, isFinal: boolean) => void) {
    this.isListening = true
    this.say = (words, isFinal = false) => onResult(words, isFinal)
  }

  async stop() {
    this.isListening = false
    this.say('what was still on its way', true)
  }

  async cancel() {
    this.isListening = false
  }
}

async function listening() {
  const recogniser = new FakeRecogniser()
  const clock = new ManualClock()
  const voice = new VoiceSearchService(recogniser, clock)
  const heard: string[] = []
  const listen = async () => {
    const result = voice.startListening(words => heard.push(words))
    await clock.advanceSettled(0)
    return { result }
  }
  return { recogniser, clock, voice, heard, listen, ...(await listen()) }
}

type Listening = Awaited<ReturnType<typeof listening>>

test.each<[string, (session: Listening) => unknown]>([
  ['the recogniser reports a final result', ({ recogniser }) => recogniser.say(' quiero ver ', true)],
  ['12 s have passed', ({ clock }) => clock.advance(12_000)],
  ['an error occurs', ({ recogniser }) => recogniser.fail({ permanent: false })],
])('returns the last words heard when %s', async (_, end) => {
  const session = await listening()
  session.recogniser.say('qui')
  session.recogniser.say('quiero ver')
  session.recogniser.say('  ')
  end(session)
  expect(await session.result).toBe('quiero ver')
  expect(session.heard.slice(0, 2)).toEqual(['qui', 'quiero ver'])
})

test('stopping returns the words so far, also the second time', async () => {
  const { voice, recogniser, result } = await listening()
  recogniser.stop = recogniser.cancel
  recogniser.say('cine')
  expect(await voice.stopListeningAndGetWords()).toBe('cine')
  expect(await voice.stopListeningAndGetWords()).toBe('cine')
  expect(await result).toBe('cine')
})

test('a cancelled session has no result, and doesn’t cancel the next one', async () => {
  const { voice, clock, recogniser, heard, result, listen } = await listening()
  recogniser.say('cine')
  const cancelled = voice.cancelListening()
  const next = await listen()
  await clock.advanceSettled(200)
  await cancelled
  expect(await result).toBe('')
  expect(recogniser.isListening).toBe(true)
  recogniser.say('series', true)
  expect(await next.result).toBe('series')
  expect(heard).toEqual(['cine', 'series'])
})

test('initialises the recogniser again after a permanent error; if that fails, there is no session', async () => {
  const { voice, recogniser } = await listening()
  expect([await voice.ensureSpeechReady(), recogniser.initialised]).toEqual([true, 1])
  recogniser.fail({ permanent: true })
  expect([await voice.ensureSpeechReady(), recogniser.initialised]).toEqual([true, 2])
  recogniser.isAvailable = false
  expect(await voice.ensureSpeechReady()).toBe(false)
  await expect(voice.startListening(() => {})).rejects.toThrow(
    'Reconocimiento de voz no disponible en este dispositivo.',
  )
})

test('after a permanent error, no microphone opens automatically until one has heard something, even after a restart', async () => {
  const first = await listening()
  expect(first.voice.isPossible).toBe(true)
  first.recogniser.fail({ permanent: false })
  expect(first.voice.isPossible).toBe(true)
  first.recogniser.fail({ permanent: true })
  const second = await listening()
  expect([first.voice.isPossible, second.voice.isPossible]).toEqual([false, false])
  second.recogniser.say('cine')
  expect(second.voice.isPossible).toBe(true)
})

test('stopping ends the session even if the microphone never finishes opening', async () => {
  const recogniser = new FakeRecogniser()
  recogniser.listen = () => new Promise(() => {})
  const voice = new VoiceSearchService(recogniser)
  const result = voice.startListening(() => {})
  await vi.waitFor(() => expect(voice.isReady).toBe(true))
  await voice.stopListeningAndGetWords()
  expect(await result).toBe('')
})

test('stopping before the recogniser is ready opens no microphone', async () => {
  const recogniser = new FakeRecogniser()
  const voice = new VoiceSearchService(recogniser)
  const result = voice.startListening(() => {})
  expect(await voice.stopListeningAndGetWords()).toBe('')
  expect(await result).toBe('')
  expect(recogniser.isListening).toBe(false)
})
