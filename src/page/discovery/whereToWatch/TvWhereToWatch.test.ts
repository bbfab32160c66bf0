/*
 * Drives `TvWhereToWatch` without a page: keys go straight into `onKey`, lookups are answered by
 * mocks, and time passes only when a test advances the clock. Each test gets its own finder from
 * `open`, so nothing carries over. Lookups are asynchronous, so a test has to let them settle
 * before it checks what they brought; the `search` helper does this itself. Most checks compare
 * the zone and cursor index, the texts shown, or the calls that reached the mocks.
 */
import { expect, test, vi } from 'vitest'
import { newStreamItem, type StreamItem, type TitleKind } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import type { WatchProviders } from '../../../core/discovery/watchProviders'
import type { RemoteKey } from '../../ui/focus'
import { SpokenPhrase } from '../../ui/voice/SpokenPhrase'
import { spokenVoice } from '../../ui/voice/spokenVoice.fixture'
import { TvWhereToWatch } from './TvWhereToWatch'

const film = (id: string, media_type: TmdbItem['media_type'] = 'movie') =>
  ({ id, title: `Título ${id}`, media_type }) as TmdbItem
/**
 * Makes one copy per group name, numbered by position: `copies('A', 'B', 'A')` puts Copia 0 and
 * Copia 2 in A, and Copia 1 in B.
 */
const copies = (...groups: string[]): StreamItem[] =>
  groups.map((categoryName, i) =>
    newStreamItem({ type: 'movie', name: `Copia ${i}`, url: `${i}`, categoryName }),
  )
const services = (...names: string[]): WatchProviders => ({
  providers: names.map((providerName, i) => ({ providerId: i + 1, providerName, logoUrl: '', offers: [] })),
  link: 'https://watch.test/',
})

interface Known {
  found?: TmdbItem[]
  offers?: WatchProviders
  own?: StreamItem[]
  favoriteGroups?: string[]
}

function open({ found = [], offers = services(), own = [], favoriteGroups = [] }: Known = {}) {
  const clock = new ManualClock()
  const voice = spokenVoice()
  const discovery = {
    searchTmdbTitles: vi.fn(async (_: string) => found),
    fetchWatchProviders: vi.fn(async (_kind: TitleKind, _id: number) => offers),
  }
  const opened = { provider: vi.fn(), copy: vi.fn() }
  const finder = new TvWhereToWatch({
    discovery,
    titles: { matchTitle: async () => own },
    favorites: { groupsOf: () => favoriteGroups },
    // Appends to the typed text, so `f` comes back as `faro`. Without typed text it returns
    // undefined, as if the user had cancelled.
    askForText: async typed => typed && `${typed}aro`,
    openProvider: (_, { providers }, index) => opened.provider(providers[index]!.providerName),
    openCopy: ({ name }) => opened.copy(name),
    onVoiceMissing() {},
    spoken: new SpokenPhrase(voice),
    clock,
  })
  // Presses the keys one after another without waiting for lookups in between, and returns only
  // whether the last one was handled.
  const press = (...keys: RemoteKey[]) =>
    keys.map(key => finder.onKey({ key, phase: 'down', event: { key: '' } as KeyboardEvent })).at(-1)
  // Lets pending answers arrive without moving time forward, so a title that the cursor rests on
  // isn't looked up yet.
  const settled = () => clock.advanceSettled(0)
  // `finder.search` starts the lookups for the first result but doesn't wait for them, hence the
  // extra settling.
  const search = async (text = 'título') => {
    await finder.search(text)
    await settled()
  }
  const place = () => `${finder.zone} ${finder.cursor[finder.zone]}`
  return { finder, clock, voice, discovery, opened, press, settled, search, place }
}

test('looks up only the result that the remote rests on, or the one that is selected', async () => {
  const { clock, discovery, press, search, place, finder } = open({
    found: [film('1'), film('2'), film('3', 'tv'), film('4')],
    offers: services('Filmin'),
  })
  await search()
  const asked = () => discovery.fetchWatchProviders.mock.calls.map(([kind, id]) => `${kind} ${id}`)
  // The results are reordered to mix films and series, so the third place holds film 2, not the
  // series. The next Down comes after 440 ms, short of the required 450, and restarts the wait;
  // 449 ms later, still only the first result has been looked up.
  press('down', 'down')
  clock.advance(440)
  press('down')
  clock.advance(449)
  expect(asked()).toEqual(['movie 1'])
  await clock.advanceSettled(1)
  // Right selects film 2 at once and stops the wait that Up began. That is why another second adds
  // no fourth lookup.
  press('up', 'right')
  expect(asked()).toEqual(['movie 1', 'movie 4', 'movie 2'])
  await clock.advanceSettled(1000)
  expect([place(), finder.selected!.id, asked().length]).toEqual(['providers 0', '2', 3])
})

// Each step names a key and the place where the cursor ends up. In the second case, the open group
// B and the closed group A make three rows: heading, copy, heading. Down from row 2 therefore
// leaves for the services, and Up from there returns to the last row, not the first.
test.each<[string, Known, string[]]>([
  [
    'services are above copies',
    { offers: services('Filmin', 'Max'), own: copies('A', 'B', 'A') },
    ['right: providers 0', 'right: providers 1', 'right: providers 1', 'down: copies 0', 'down: copies 1'],
  ],
  [
    'copies in a favourite group are above services',
    { offers: services('Filmin'), own: copies('A', 'B', 'A'), favoriteGroups: ['B'] },
    [
      'right: copies 0',
      'down: copies 1',
      'down: copies 2',
      'down: providers 0',
      'up: copies 2',
      'left: results 0',
    ],
  ],
  [
    'there are only copies',
    { own: copies('A') },
    ['right: copies 0', 'up: header 0', 'down: results 0', 'ok: copies 0', 'back: results 0'],
  ],
  [
    'there are only services',
    { offers: services('Filmin') },
    ['right: providers 0', 'down: providers 0', 'left: results 0', 'right: providers 0', 'up: header 0'],
  ],
])('the arrows match what is on the screen: %s', async (_, known, steps) => {
  const { press, search, place } = open({ found: [film('1')], ...known })
  await search()
  const walked = steps.map(step => {
    const key = step.split(':')[0] as RemoteKey
    press(key)
    return `${key}: ${place()}`
  })
  expect(walked).toEqual(steps)
  // The second Back isn't handled here, and closes the page.
  press('back')
  // Neither the results nor the header has an action for Back, so the press is reported as
  // unhandled.
  expect(press('back')).toBe(false)
})

test('OK expands groups, and opens copies and services', async () => {
  const { finder, opened, press, search } = open({
    found: [film('1')],
    offers: services('Filmin'),
    own: copies('A', ' B', 'A', 'B '),
  })
  await search()
  // Right lands on the services and OK opens Filmin. Two Downs pass the heading of A to reach
  // Copia 0, and OK opens it.
  press('right', 'ok', 'down', 'down', 'ok')
  // Passes Copia 2 and expands B. Spaces around group names are ignored, so there are two groups,
  // and two headings plus four copies make the six rows.
  press('down', 'down', 'ok')
  expect(finder.copies!.groups.map(({ name, items }) => [name, items.length])).toEqual([
    ['A', 2],
    ['B', 2],
  ])
  expect(opened.provider.mock.calls).toEqual([['Filmin']])
  expect(opened.copy.mock.calls).toEqual([['Copia 0']])
  expect(finder.copies!.rows).toHaveLength(6)
})

test('drops answers for an earlier search or result, whenever they arrive', async () => {
  const { finder, discovery, press, settled, search } = open({ found: [film('1'), film('2')] })
  let answerFirst = (_: WatchProviders) => {}
  // Holds back the answer for the first result, so that it can arrive after the second one has
  // been selected.
  discovery.fetchWatchProviders.mockReturnValueOnce(new Promise(resolve => (answerFirst = resolve)))
  await search()
  press('down', 'right')
  await settled()
  answerFirst(services('Tarde'))
  await settled()
  expect(finder.offers!.providers).toEqual([])

  let answerSearch = (_: TmdbItem[]) => {}
  discovery.searchTmdbTitles.mockReturnValueOnce(new Promise(resolve => (answerSearch = resolve)))
  // This call takes the held-back answer right away, before the next one is queued, so the two
  // searches can't swap answers.
  void finder.search('vieja')
  discovery.searchTmdbTitles.mockResolvedValueOnce([])
  await search('nueva')
  answerSearch([film('9')])
  await settled()
  expect([finder.phase, finder.query, finder.zone]).toEqual(['empty', 'nueva', 'header'])
})

test('searches for a spoken title; Back only stops listening, and closing the page turns off the microphone', async () => {
  const { finder, voice, discovery, press, settled } = open({ found: [film('1')] })
  press('ok')
  await voice.listening()
  voice.hear('órbita baja')
  // While it listens, Left is consumed without moving the cursor, and OK ends the phrase instead
  // of starting a new one.
  expect(press('left')).toBe(true)
  press('ok')
  await voice.listening()
  await settled()
  expect([finder.phase, finder.query]).toEqual(['split', 'órbita baja'])

  press('up', 'ok')
  await voice.listening()
  expect(press('back')).toBe(true)
  await voice.end('tarde')
  expect([finder.spoken.phase, finder.query]).toEqual(['idle', 'órbita baja'])

  press('ok')
  await voice.listening()
  finder.close()
  await voice.end('más tarde')
  // Only the first phrase led to a search; the words that came after Back and after closing were
  // dropped.
  expect([finder.spoken.phase, discovery.searchTmdbTitles.mock.calls.length]).toEqual(['idle', 1])
})

test('typing a letter while it listens cancels listening and opens the keyboard with that letter', async () => {
  const { finder, voice, discovery, press, settled } = open({ found: [film('1')] })
  press('ok')
  await voice.listening()
  // A letter isn't a remote key, so `key` is undefined and the text comes from the event.
  finder.onKey({ key: undefined, phase: 'down', event: { key: 'f' } as KeyboardEvent })
  await voice.end('otra cosa')
  await settled()
  expect([finder.spoken.phase, finder.query]).toEqual(['idle', 'faro'])
  expect(discovery.searchTmdbTitles).toHaveBeenCalledOnce()
})

test('a failed search puts the cursor on the retry button', async () => {
  const { discovery, press, search, settled, place, finder } = open({ found: [film('1')] })
  discovery.searchTmdbTitles.mockRejectedValueOnce(new Error('No network'))
  await search('faro')
  expect([finder.phase, place()]).toEqual(['failed', 'retry 0'])
  // Goes up to the header and over to the keyboard button. After a failed search, Down from the
  // header leads back to the retry button.
  press('up', 'right', 'down', 'ok')
  await settled()
  expect([finder.phase, finder.query, place()]).toEqual(['split', 'faro', 'results 0'])
})

test('selecting a title again retries services that failed to load', async () => {
  const { discovery, press, search, settled, place, finder } = open({
    found: [film('1')],
    offers: services('Filmin'),
  })
  discovery.fetchWatchProviders.mockRejectedValueOnce(new Error('No network'))
  await search()
  // A failure leaves an empty list rather than undefined, which would mean that the services are
  // still loading.
  expect([finder.haveOffersFailed, finder.offers?.providers]).toEqual([true, []])
  // OK on the title that is already selected would normally load nothing. After a failure the
  // selection is cleared first, so the same title is looked up again.
  press('ok')
  await settled()
  expect([finder.haveOffersFailed, finder.offers?.providers.length, place()]).toEqual([
    false,
    1,
    'providers 0',
  ])
})
