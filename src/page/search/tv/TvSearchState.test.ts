import { observable } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { newStreamItem, type StreamItem } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import type { AiSearchResult, FavoriteGroupRequest } from '../../../device/api'
import type { KeyPress, RemoteKey } from '../../ui/focus'
import { spokenVoice } from '../../ui/voice/spokenVoice.fixture'
import { appLanguage } from '../../window/language'
import { windowLayout } from '../../window/layout'
import { FavoriteGroupSuggestions } from '../FavoriteGroupSuggestions'
import { TvSearchState } from './TvSearchState'

const item = (type: StreamItem['type'], name: string, categoryName = 'Varios') =>
  newStreamItem({ type, name, url: `http://h/${name}`, categoryName })

const several = (type: StreamItem['type'], count: number, group: string) =>
  Array.from({ length: count }, (_, i) => item(type, `${group} ${i}`, group))

const found = (result: Partial<AiSearchResult>): AiSearchResult => ({
  live: [],
  movies: [],
  series: [],
  ...result,
})

const settled = () => new Promise<void>(resolve => setTimeout(resolve))

function openSearch(hearing: Partial<ReturnType<typeof spokenVoice>> = {}) {
  const clock = new ManualClock('2026-03-14T20:30:00')
  const voice = Object.assign(spokenVoice(), hearing)
  const answers: ((answer: AiSearchResult) => void)[] = []
  const search = vi.fn(() => new Promise<AiSearchResult>(resolve => answers.push(resolve)))
  const groups = observable({ movies: ['Cine'], series: ['Drama'], live: [] as string[] })
  const sampleFavoriteGroupTitles = vi.fn(async ({ movieGroups, seriesGroups }: FavoriteGroupRequest) => ({
    movies: movieGroups.flatMap(group => several('movie', 3, group)),
    series: seriesGroups.flatMap(group => several('series', 2, group)),
  }))
  const catalog = {
    activeProviderId: 1,
    edition: '1',
    favorites: { groupsOf: (kind: keyof typeof groups) => groups[kind] },
  }
  const aiStatus = observable({ hasValidKey: false, isExpansionEnabled: true, setExpansionEnabled: vi.fn() })
  const parts = {
    search: { searchCatalogWithAi: search },
    suggestions: new FavoriteGroupSuggestions(
      catalog,
      { sampleFavoriteGroupTitles },
      { titlesPerKind: 10 },
      clock,
    ),
    aiStatus,
    open: vi.fn(async () => {}),
    openAll: vi.fn(async () => {}),
    leaveUpwards: vi.fn(),
    isHere: () => true,
    voice,
    clock,
  }
  const state = new TvSearchState(parts)
  /** Sends keys like the focus system: the focused part of the header handles a key first. */
  const press = (...keys: RemoteKey[]) => {
    for (const key of keys) {
      const event = { key, phase: 'down', event: { key: '' } as KeyboardEvent } as const
      if (state.zone !== 'header') state.onKey(event)
      else if (!state.keysOfHeader(state.headerItem)(event)) {
        if (key === 'ok') state.activateHeaderItem(state.headerItem)
        else state.onKey(event)
      }
    }
  }
  const answer = async (given: AiSearchResult) => {
    answers.shift()!(given)
    await settled()
  }
  const place = () => {
    if (state.zone === 'header') return state.headerItem
    if (state.zone === 'keyboard')
      return state.layoutTab === undefined ? state.keyboard.key : `tab ${state.layoutTab}`
    if (state.zone === 'suggestions') return `suggestion ${state.suggestionRow} ${state.suggestionIndex}`
    const { focused, column } = state.results!
    return `result ${focused} ${column.focusedRow}`
  }
  const { open, openAll } = parts
  const spies = { search, open, openAll, sampleFavoriteGroupTitles }
  return { state, press, place, answer, voice, clock, groups, catalog, ...spies }
}

const keysOf = (ways: string) => {
  const names = { d: 'down', u: 'up', l: 'left', r: 'right', o: 'ok', b: 'back' } as const
  return [...ways].map(way => names[way as keyof typeof names])
}

test.each([
  ['without a key for the model, the header ends at the keyboard tab', 'rrrrr', 'keyboardTab'],
  ['the keyboard opens with the focus on Q', 'rrro', 'Q'],
  ['Down leads from the last letter row to the actions', 'rrroddrrrrrrrrrrrd', '✕'],
  ['Up leads from BUSCAR to the letters', 'rrrodddrrru', 'V'],
  ['above the letters are the layouts, above them the header', 'rrrouruu', 'keyboardTab'],
  ['OK chooses a layout', 'rrrouro', '1'],
  ['left of the letters is the header', 'rrrodl', 'keyboardTab'],
  ['Back leaves the keyboard, even from the actions', 'rrrodddb', 'keyboardTab'],
  ['BUSCAR does nothing without a text', 'rrrodddrrro', 'BUSCAR'],
  ['below the actions are the suggestions', 'rrroddddr', 'suggestion 0 1'],
  ['the focus stops at the last suggestion', 'ddddrrrr', 'suggestion 1 1'],
  ['Up and Down lead to the start of a row of suggestions', 'drdu', 'suggestion 0 0'],
  ['Back leads from the suggestions to the text', 'dddb', 'query'],
])('%s', async (_, ways, expected) => {
  const { state, press, place } = openSearch()
  await state.refreshSuggestions()
  press(...keysOf(ways))
  expect(place()).toBe(expected)
})

test('types digits from the remote without moving the cursor', () => {
  windowLayout.setTvDevice(true)
  onTestFinished(() => windowLayout.setTvDevice(false))
  const { state, press, place } = openSearch()
  press(...keysOf('rrroo'))
  state.onKey({ key: undefined, phase: 'down', event: { key: '3' } as KeyboardEvent })
  expect([state.query, place()]).toEqual(['Q3', 'Q'])
})

test('Backspace deletes text typed on a real keyboard, and means Back on a remote', () => {
  windowLayout.setTvDevice(true)
  onTestFinished(() => windowLayout.setTvDevice(false))
  const { state, press, place } = openSearch()
  const type = (key: string) => {
    const typed: KeyPress = {
      key: key === 'Backspace' ? 'back' : undefined,
      phase: 'down',
      event: { key } as KeyboardEvent,
    }
    return (state.zone === 'header' && state.keysOfHeader(state.headerItem)(typed)) || state.onKey(typed)
  }
  state.enter('mar')
  for (const key of ['2', '4', 'Backspace']) type(key)
  expect([state.query, place()]).toEqual(['mar2', 'query'])
  press(...keysOf('rrro'))
  type('Backspace')
  expect([state.query, place()]).toEqual(['mar', 'Q'])

  press('ok')
  type('Backspace')
  expect([state.query, place()]).toEqual(['marQ', 'keyboardTab'])
  press('left', 'left', 'left')
  expect([place(), type('Backspace'), state.query]).toEqual(['query', false, 'marQ'])
})

test('shows results by group, best title first, and the remote moves through them', async () => {
  const { state, press, place, answer, search, open, openAll } = openSearch()
  press(...keysOf('rrro'))
  state.pressKeyboardKey('L')
  state.pressKeyboardKey('BUSCAR')
  expect([state.isSearching, state.isKeyboardShown]).toEqual([true, false])
  press('back', 'down')
  await answer(
    found({
      live: [item('live', 'La 1', '')],
      series: [...several('series', 4, 'Dos'), ...several('series', 6, 'Uno')],
    }),
  )
  expect(search).toHaveBeenCalledWith(
    expect.objectContaining({ query: 'L', favoriteGroups: ['Cine', 'Drama'], languageCode: appLanguage() }),
  )
  expect(place()).toBe('result 0 0')
  press('right')
  expect(place()).toBe('result 2 0')
  const column = state.results!.column
  expect(column.rows.map(row => row.item?.name ?? `${row.kind} ${row.group.name}`)).toEqual([
    ...['header Dos', 'Dos 0', 'Dos 1', 'Dos 2', 'seeMore Dos', 'header Uno'],
  ])
  press(...keysOf('do'))
  expect(open).toHaveBeenCalledWith(column.rows[1]!.item)
  press(...keysOf('dddo'))
  expect(openAll).toHaveBeenCalledWith(column, column.groups[0])
  press(...keysOf('ddd'))
  expect(place()).toBe('result 2 5')
  state.tapRow(column, 0)
  expect(column.rows).toHaveLength(2)
  // Moving up from the results opens the keyboard again.
  press('up')
  expect([place(), state.isKeyboardShown]).toEqual(['Q', true])
})

test('moves the focus to a useful place after a search without results', async () => {
  const { state, place, answer, search } = openSearch()
  void state.runTvSearch('nada')
  await answer(found({}))
  expect([place(), state.results!.isEmpty]).toEqual(['mic', true])
  state.switchTvSearchInputMode('keyboard')
  void state.runTvSearch('nada')
  await answer(found({}))
  expect(place()).toBe('clear')

  vi.spyOn(console, 'warn').mockImplementation(() => {})
  search.mockRejectedValueOnce(new Error('no store'))
  await state.runTvSearch('nada')
  expect([place(), state.isSearching, state.results]).toEqual(['query', false, undefined])
})

test('only shows the results of the latest search, and none once it is cleared', async () => {
  const { state, answer, clock } = openSearch()
  void state.runTvSearch('uno')
  void state.runTvSearch('dos')
  await answer(found({ movies: [item('movie', 'Uno')] }))
  expect(state.results).toBeUndefined()
  await answer(found({ movies: [item('movie', 'Dos')] }))
  expect(state.results!.column.items[0]!.name).toBe('Dos')
  void state.runTvSearch('tres')
  // The previous results stay until there are new ones, or until the search takes too long.
  expect([state.results!.isEmpty, state.isWaitingShown]).toEqual([false, false])
  clock.advance(400)
  expect(state.isWaitingShown).toBe(true)
  state.clearSearch()
  await answer(found({ movies: [item('movie', 'Tres')] }))
  expect([state.query, state.results, state.headerItem]).toEqual(['', undefined, 'query'])
})

test('typing a letter while it listens cancels listening, and Backspace deletes it', async () => {
  const { state, voice, press } = openSearch()
  press('ok')
  await voice.listening()
  const type = (key: string, as?: RemoteKey) => {
    const typed: KeyPress = { key: as, phase: 'down', event: { key } as KeyboardEvent }
    if (!state.keysOfHeader(state.headerItem)(typed)) state.onKey(typed)
  }
  for (const letter of 'faro') type(letter)
  await voice.end('otra cosa')
  expect([state.spoken.phase, state.query, state.headerItem]).toEqual(['idle', 'faro', 'query'])
  type('Backspace', 'back')
  expect(state.query).toBe('far')
})

test('only reacts to OK and Back while it listens', async () => {
  const { state, press, voice, search, answer } = openSearch()
  press('ok')
  await voice.listening()
  press('down', 'left')
  voice.hear('lu')
  expect([state.spoken.phase, state.spoken.words]).toEqual(['listening', 'lu'])
  press('back')
  await voice.end('luna')
  expect([state.spoken.phase, state.query]).toEqual(['idle', ''])

  press('ok')
  await voice.listening()
  voice.hear('luna')
  press('ok')
  await voice.listening()
  expect(search).toHaveBeenCalledTimes(1)
  await answer(found({ live: [item('live', 'Luna TV')] }))
  expect(state.query).toBe('luna')
})

test('suggestions depend on the day, the list and the favourite groups, and late answers are dropped', async () => {
  const { state, press, place, groups, catalog, clock, sampleFavoriteGroupTitles } = openSearch()
  await state.refreshSuggestions()
  await state.refreshSuggestions()
  expect(sampleFavoriteGroupTitles).toHaveBeenCalledTimes(1)
  clock.advance(4 * 60 * 60_000)
  await state.refreshSuggestions()
  catalog.edition = '2'
  await state.refreshSuggestions()
  const seeds = sampleFavoriteGroupTitles.mock.calls.map(([{ seed }]) => seed)
  expect([seeds.length, new Set(seeds).size]).toEqual([3, 2])

  let tellLate = (_: { movies: StreamItem[]; series: StreamItem[] }) => {}
  sampleFavoriteGroupTitles.mockReturnValueOnce(new Promise(resolve => (tellLate = resolve)))
  groups.movies = ['Terror']
  void state.refreshSuggestions()
  groups.movies = []
  await state.refreshSuggestions()
  tellLate({ movies: several('movie', 3, 'Terror'), series: [] })
  await settled()
  expect(state.suggestions.rows.map(({ kind }) => kind)).toEqual(['series'])

  press('down', 'right')
  expect(place()).toBe('suggestion 0 1')
  groups.series = []
  await state.refreshSuggestions()
  expect([place(), state.suggestions.isLoading]).toEqual(['mic', false])
})

test('OK opens the keyboard if there is no speech recognition', async () => {
  const first = openSearch({ ensureSpeechReady: async () => false })
  first.press('ok')
  await settled()
  expect(first.state.isKeyboardShown).toBe(true)
  first.press('ok')
  expect(first.state.query).toBe('Q')

  const later = openSearch({ isPossible: false })
  later.press('ok', 'ok')
  expect(later.state.query).toBe('Q')
})
