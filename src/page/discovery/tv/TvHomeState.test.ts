import { observable, runInAction } from 'mobx'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import type { TmdbItem } from '../../../core/discovery/tmdbItem'
import type { RecentWatch } from '../../../core/watching/recentWatches'
import type { KeyPress, RemoteKey } from '../../ui/focus'
import { TvHomeState } from './TvHomeState'

const title = (id: string) => ({ id, title: `Título ${id}`, media_type: 'movie' }) as TmdbItem
const begunTitle = (key: string) => ({ key, record: { name: key } }) as RecentWatch

function openHome({ begun = ['a', 'b', 'c'], titles = ['1', '2', '3'], isLoading = false } = {}) {
  const featured = observable({ titles: titles.map(title), index: 0, isLoading })
  const goOn = vi.fn()
  const showNews = vi.fn()
  const rows = {
    hero: Object.assign(featured, {
      show: (index: number) => runInAction(() => (featured.index = index)),
      restartTimer: vi.fn(),
    }),
    begun: observable({
      titles: begun.map(begunTitle),
      goOn: (watch: RecentWatch) => goOn(watch.key),
      remove: async ({ key }: RecentWatch) =>
        runInAction(() => {
          rows.begun.titles = rows.begun.titles.filter(other => other.key !== key)
        }),
    }),
    lists: { hasKey: true },
    picks: observable({ items: titles.map(id => ({ title: title(id) })), isLoading }),
    news: observable({
      titles: titles.map(title),
      isLoading,
      show: ({ name }: StreamingPlatform, region: string) => showNews(name, region),
    }),
  }
  const ways = {
    openTitle: vi.fn(),
    openWhereToWatch: vi.fn(),
    confirmRemoval: vi.fn(async () => true),
    focusTopNavigation: vi.fn(),
  }
  const home = new TvHomeState(rows as unknown as ConstructorParameters<typeof TvHomeState>[0], ways)
  home.setRegion('ES')
  home.onFocusChange(true)
  const key = (name: RemoteKey, phase: KeyPress['phase']) =>
    home.onKey({ key: name, phase, event: { timeStamp: Date.now() } as KeyboardEvent })
  const press = (...names: RemoteKey[]) => {
    for (const name of names) {
      key(name, 'down')
      key(name, 'up')
    }
  }
  return { home, rows, ways, goOn, showNews, key, press }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the remote walks through all rows and back, and on top leads to the tabs', () => {
  const { home, press, ways } = openHome()
  const zones = ['begun', 'picks', 'platforms', 'news', 'whereToWatch']
  for (const zone of [...zones, 'whereToWatch']) {
    press('down')
    expect(home.zone).toBe(zone)
  }
  for (const zone of [...zones.slice(0, -1).reverse(), 'hero']) {
    press('up')
    expect(home.zone).toBe(zone)
  }
  expect(ways.focusTopNavigation).not.toHaveBeenCalled()
  press('up')
  expect(ways.focusTopNavigation).toHaveBeenCalledOnce()
})

test('without history and network the arrows pass over what is empty, and every key still does something', () => {
  const { home, press, ways } = openHome({ begun: [], titles: [] })
  expect(home.zone).toBe('platforms')
  press('down')
  expect(home.zone).toBe('whereToWatch')
  press('right', 'right', 'ok')
  expect(ways.openWhereToWatch).toHaveBeenLastCalledWith({ startWithKeyboard: true })
  press('up', 'up')
  expect(ways.focusTopNavigation).toHaveBeenCalledOnce()
})

test('OK goes on with a begun title; held, it asks once whether the title is to go, and doesn’t play it', async () => {
  const { home, rows, ways, goOn, key, press } = openHome()
  press('down', 'right', 'ok')
  expect(goOn).toHaveBeenCalledExactlyOnceWith('b')

  key('ok', 'down')
  expect(home.isHeld).toBe(true)
  await vi.advanceTimersByTimeAsync(700)
  key('ok', 'repeat')
  key('ok', 'up')
  expect(ways.confirmRemoval).toHaveBeenCalledOnce()
  expect(goOn).toHaveBeenCalledOnce()
  expect(rows.begun.titles.map(({ key }) => key)).toEqual(['a', 'c'])
  expect(home.isAt('begun', 1)).toBe(true)
})

test('after the last begun title the cursor is on the large one', async () => {
  const { home, key, press } = openHome({ begun: ['a'] })
  press('down')
  key('ok', 'down')
  await vi.advanceTimersByTimeAsync(700)
  expect(home.zone).toBe('hero')
  expect(home.isAt('hero', 0)).toBe(true)
})

test('a key that is let go on another page leaves no title held', async () => {
  const { home, ways, key, press } = openHome()
  press('down')
  key('ok', 'down')
  home.onFocusChange(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect(ways.confirmRemoval).not.toHaveBeenCalled()
  expect(home.isHeld).toBe(false)
})

test('the cursor stays on its title when the history puts the row in order anew', () => {
  const { home, rows, press } = openHome()
  press('down', 'right', 'right')
  runInAction(() => {
    rows.begun.titles = ['c', 'a', 'b'].map(begunTitle)
  })
  expect(home.isAt('begun', 0)).toBe(true)
})

test('who comes back to the begun titles finds the latest one first', () => {
  const { home, rows, press } = openHome()
  press('down', 'up')
  runInAction(() => {
    rows.begun.titles = ['c', 'a', 'b'].map(begunTitle)
  })
  press('down')
  expect(home.isAt('begun', 0)).toBe(true)
})

test('each platform that the cursor comes to shows its news, and a held arrow stops at one', () => {
  const { showNews, press, key } = openHome()
  press('down', 'down', 'down')
  showNews.mockClear()
  press('right')
  key('right', 'repeat')
  key('right', 'repeat')
  expect(showNews).toHaveBeenCalledExactlyOnceWith('MAX', 'ES')
})

test('the search key listens from every row', () => {
  const { ways, press } = openHome()
  for (let row = 0; row < 6; row++) press('search', 'down')
  expect(ways.openWhereToWatch).toHaveBeenCalledTimes(6)
  expect(ways.openWhereToWatch).toHaveBeenLastCalledWith({ startWithVoice: true })
})
