import { observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import { replaceSnackBar } from '../routes'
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

test('listens after the third of three quick taps, even if the first microphone responds late', async () => {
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

test('keeps the recognised words if a player takes over the microphone', async () => {
  const { input, voice, heard, tap } = openInput()
  await tap()
  voice.hear('faro')
  voice.stopListeningAndGetWords = async () => ''
  await voice.end('')
  expect([input.isListening, heard]).toEqual([false, ['', 'faro']])
})

test('says so if the phrase is lost after the second tap', async () => {
  const { input, voice, tap } = openInput()
  await tap()
  voice.stopListeningAndGetWords = async () => {
    voice.isReady = false
    return ''
  }
  await input.toggle()
  expect(input.isListening).toBe(false)
  expect(replaceSnackBar).toHaveBeenLastCalledWith('No se pudo iniciar el reconocimiento de voz.')
})

test('closes the microphone when a page opens above the search', async () => {
  const { input, voice, tap } = openInput()
  voice.cancelListening = vi.fn(async () => {})
  await tap()
  runInAction(() => (routes.isCovered = true))
  expect(input.isListening).toBe(false)
  expect(voice.cancelListening).toHaveBeenCalledOnce()
})
