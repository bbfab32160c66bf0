import { observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import { newStreamItem, type StreamItem, type TitleKind } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import { genres } from '../../../core/discovery/genres'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import { MoodClassifierKeyMissing } from '../../../core/moods'
import type { AiSearchResult, MoodClassificationResult, MoodProgress } from '../../../device/api'
import type { GenreQuery } from '../../discovery/HomeLists'
import { snackBars } from '../../ui/routes/snackBar'
import { spokenVoice } from '../../ui/voice/spokenVoice.fixture'
import { ExploreState } from './ExploreState'

const film = newStreamItem({ type: 'movie', name: 'Umbral', url: 'http://h/1', categoryName: 'Cine' })
const found = (movies: StreamItem[] = [film]): AiSearchResult => ({ live: [], movies, series: [] })
const settled = () => new Promise<void>(resolve => setTimeout(resolve))
const genreNamed = (name: string) => genres.find(genre => genre.name === name)!
const message = () => snackBars.current?.text

function explore({ canHear = true } = {}) {
  snackBars.queue = []
  const clock = new ManualClock()
  const voice = spokenVoice(canHear)
  const answers: { resolve: (answer: AiSearchResult) => void; reject: (error: Error) => void }[] = []
  const searchCatalogWithAi = vi.fn(
    () => new Promise<AiSearchResult>((resolve, reject) => answers.push({ resolve, reject })),
  )
  const classifyCatalogMoods = vi.fn(async (_onProgress: MoodProgress) => ({}) as MoodClassificationResult)
  const pages = { fail: false }
  const discoverGenre = vi.fn(async ({ kind, genre }: GenreQuery) => ({
    items: pages.fail ? [] : [{ id: `${kind} ${genre.name}` } as TmdbItem],
    totalPages: pages.fail ? 0 : 3,
  }))
  const lists = observable({
    hasKey: true,
    lateLookUps: 0,
    source: { owner: 'Casa', edition: 'Casa 1' },
    discoverGenre,
    ownGenres: async () =>
      lists.source.owner === 'Pueblo' ? [genreNamed('Drama'), genreNamed('Terror')] : [],
  })
  /** Switches to another list and removes the key for the metadata service. */
  const chooseList = async (owner: string) => {
    runInAction(() => Object.assign(lists, { hasKey: false, source: { owner, edition: `${owner} 1` } }))
    await settled()
  }
  const state = new ExploreState({
    search: { searchCatalogWithAi, classifyCatalogMoods },
    lists,
    region: 'ES',
    voice,
    clock,
  })
  const answer = async (given: AiSearchResult) => {
    answers.shift()!.resolve(given)
    await settled()
  }
  const type = (text: string) => {
    state.setText(text)
    return state.submitText(50)
  }
  const shown = () => [state.mode, state.panelMode, state.query]
  return {
    state,
    clock,
    voice,
    answers,
    answer,
    type,
    shown,
    pages,
    chooseList,
    searchCatalogWithAi,
    classifyCatalogMoods,
    discoverGenre,
  }
}

test('a search switches from the genres to its results, and choosing a genre switches back', async () => {
  const { state, type, answer, shown, searchCatalogWithAi } = explore()
  expect([type('  '), searchCatalogWithAi.mock.calls.length]).toEqual([false, 0])
  state.showGenres()
  expect(type(' algo de miedo ')).toBe(true)
  expect([shown(), state.isSearching]).toEqual([['genre', 'buscar', ''], true])
  await answer(found())
  expect(searchCatalogWithAi).toHaveBeenCalledWith(
    expect.objectContaining({ query: 'algo de miedo', limit: 50 }),
  )
  expect([shown(), state.result!.movies]).toEqual([['voice', 'buscar', 'algo de miedo'], [film]])
  state.selectGenre(genreNamed('Drama'))
  expect([shown(), state.result]).toEqual([['genre', 'descubrir', ''], undefined])
})

test('an answer reopens the search and unfolds its columns, unless there were results before', async () => {
  const { state, type, answer, shown } = explore()
  state.toggleColumn('live')
  type('uno')
  state.showGenres()
  await answer(found())
  expect([shown(), state.foldedColumns.size]).toEqual([['voice', 'buscar', 'uno'], 0])
  state.toggleColumn('movies')
  type('dos')
  state.showGenres()
  await answer(found([]))
  expect([shown(), [...state.foldedColumns]]).toEqual([['genre', 'descubrir', 'dos'], ['movies']])
  state.showSearch()
  expect(shown()).toEqual(['voice', 'buscar', 'dos'])
})

test('shows nothing for a search that was cleared', async () => {
  const { state, type, answer, shown } = explore()
  type('uno')
  state.clearSearch()
  await answer(found())
  expect([shown(), state.text, state.result, state.isSearching]).toEqual([
    ['genre', 'buscar', ''],
    '',
    undefined,
    false,
  ])
})

test('keeps the previous results when a search fails', async () => {
  const { state, type, answer, answers } = explore()
  type('uno')
  await answer(found())
  type('dos')
  answers[0]!.reject(new Error('The store is broken'))
  await settled()
  expect([state.result!.movies, message()]).toEqual([[film], 'No se pudo completar la búsqueda.'])
})

test('searches once per phrase, even if the button is pressed just as it ends', async () => {
  const { state, voice, answer, shown, searchCatalogWithAi } = explore()
  const capture = state.startVoice(150)
  await voice.listening()
  void state.startVoice(150)
  voice.hear('algo de miedo')
  state.spoken.finish()
  await voice.end('algo de miedo')
  expect([state.heard, state.isSearching]).toEqual(['algo de miedo', true])
  await answer(found())
  await capture
  expect([state.heard, shown()]).toEqual([undefined, ['voice', 'buscar', 'algo de miedo']])
  expect(searchCatalogWithAi).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ query: 'algo de miedo', limit: 150 }),
  )
})

test("doesn't search after silence or after leaving the section, and reports a missing microphone", async () => {
  const { state, voice, searchCatalogWithAi } = explore()
  void state.startVoice(50)
  await voice.listening()
  await voice.end('')
  void state.startVoice(50)
  state.leave()
  await voice.listening()
  expect(voice.sessions).toBe(1)
  void state.startVoice(50)
  await voice.listening()
  state.leave()
  await voice.end('algo')
  expect([searchCatalogWithAi.mock.calls.length, message()]).toEqual([0, undefined])
  await explore({ canHear: false }).state.startVoice(50)
  expect(message()).toBe('No se pudo iniciar el reconocimiento de voz.')
})

test('loads titles when they are shown, keeps them, and retries after a failure', async () => {
  const { state, pages, discoverGenre } = explore()
  const show = async (name: string, kind: TitleKind) => {
    state.selectGenre(genreNamed(name))
    state.selectKind(kind)
    state.loadTitles()
    await settled()
    const { hasFailed, items } = state.titles!
    return [hasFailed ? 'failed' : 'loaded', ...items.map(({ id }) => id)]
  }
  expect(await show('Acción', 'movie')).toEqual(['loaded', 'movie Acción'])
  pages.fail = true
  expect(await show('Terror', 'series')).toEqual(['failed'])
  pages.fail = false
  expect(await show('Acción', 'movie')).toEqual(['loaded', 'movie Acción'])
  expect(await show('Terror', 'series')).toEqual(['loaded', 'series Terror'])
  expect(discoverGenre).toHaveBeenCalledTimes(3)
})

test('returns to the search if the new list lacks the chosen genre', async () => {
  const { state, chooseList } = explore()
  await chooseList('Pueblo')
  state.selectGenre(genreNamed('Terror'))
  expect([state.panelMode, state.genre.name]).toEqual(['descubrir', 'Terror'])
  await chooseList('Canales')
  expect([state.panelMode, state.genres]).toEqual(['buscar', []])
})

test('classifies moods in the background, and reports a missing key once', async () => {
  const { state, type, answer, shown, classifyCatalogMoods } = explore()
  let end = () => {}
  classifyCatalogMoods.mockImplementationOnce(async onProgress => {
    onProgress(20, 200)
    await new Promise<void>(resolve => (end = resolve))
    return {} as MoodClassificationResult
  })
  const run = state.runMoodClassification()
  type('uno')
  await answer(found())
  expect(state.moods).toEqual({ done: 20, total: 200 })
  end()
  await run
  expect([state.moods, shown(), state.result!.movies]).toEqual([
    undefined,
    ['voice', 'buscar', 'uno'],
    [film],
  ])

  classifyCatalogMoods.mockRejectedValue(new MoodClassifierKeyMissing())
  await state.runMoodClassification()
  expect(message()).toBe('IA no disponible. Añade tu clave en Ajustes › Configurar clave API.')
  snackBars.queue = []
  await state.runMoodClassification()
  expect(message()).toBeUndefined()
})
