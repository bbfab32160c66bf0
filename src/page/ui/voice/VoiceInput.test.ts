import { observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import { spokenVoice } from './spokenVoice.fixture'
import { VoiceInput } from './VoiceInput'

const routes = observable({ isCovered: false })
vi.mock('../routes', () => ({ replaceSnackBar: vi.fn(), isFirstPageCovered: () => routes.isCovered }))

function openInput() {
  const voice = spokenVoice()
  const heard: string[] = []
  const input = new VoiceInput(words => heard.push(words), voice)
  const tap = async () => {
    void input.toggle()
    await voice.listening()
  }
  return { input, voice, heard, tap }
}

test('the third of three quick taps listens, also when the microphone of the first one answers late', async () => {
  const { input, voice, heard, tap } = openInput()
  const answers: ((words: string) => void)[] = []
  voice.startListening = () => new Promise(resolve => answers.push(resolve))
  await tap()
  await tap()
  await tap()
  answers[0]!('')
  await voice.listening()
  expect(input.isListening).toBe(true)
  answers[1]!('')
  await voice.listening()
  expect(input.isListening).toBe(false)
  expect(heard).toEqual(['', ''])
})

test('words that were heard stay when a player takes the microphone away', async () => {
  const { input, voice, heard, tap } = openInput()
  await tap()
  voice.hear('faro')
  voice.stopListeningAndGetWords = async () => ''
  await voice.end('')
  expect([input.isListening, heard]).toEqual([false, ['', 'faro']])
})

test('a page that opens above the search closes the microphone', async () => {
  const { input, voice, tap } = openInput()
  voice.cancelListening = vi.fn(async () => {})
  await tap()
  runInAction(() => (routes.isCovered = true))
  expect(input.isListening).toBe(false)
  expect(voice.cancelListening).toHaveBeenCalledOnce()
})
