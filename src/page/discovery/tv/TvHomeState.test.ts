import { observable, runInAction } from 'mobx'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { KeyPress, RemoteKey } from '../../ui/focus'
import { TvHomeState } from './TvHomeState'

type Shown = Record<'hero' | 'begun' | 'platforms' | 'news', string[]>

/**
 * A TV home. In the `platforms` row, moving the cursor to a platform selects it; in the `begun` row, holding OK on a
 * title removes it.
 */
function openHome(titles: Partial<Shown & { loading: keyof Shown }> = {}) {
  const shown = observable({
    hero: ['h1', 'h2'],
    begun: ['a', 'b', 'c'],
    platforms: ['Netflix', 'MAX'],
    news: ['n1', 'n2', 'n3'],
    platform: 0,
    loading: '',
    ...titles,
  })
  const opened = vi.fn()
  const reached = vi.fn()
  const held = vi.fn((key: string) =>
    runInAction(() => (shown.begun = shown.begun.filter(other => other !== key))),
  )
  const row = (zone: keyof Shown, { holds = false } = {}) => ({
    zone,
    get cards() {
      return shown[zone].map(key => ({
        key,
        open: () => opened(key),
        ...(holds && { hold: () => held(key) }),
      }))
    },
    get isLoading() {
      return zone === shown.loading
    },
  })
  const platforms = {
    zone: 'platforms',
    get cards() {
      return shown.platforms.map(key => ({ key }))
    },
    get index() {
      return shown.platform
    },
    reach(index: number) {
      reached(shown.platforms[index])
      runInAction(() => (shown.platform = index))
    },
  }
  const begun = Object.defineProperty(row('begun', { holds: true }), 'keepsPlace', { value: true })
  const rows = [row('hero'), begun, platforms, row('news')]
  const ways = { focusTopNavigation: vi.fn(), search: vi.fn() }
  const home = new TvHomeState({ rows: () => rows, ...ways })
  home.onFocusChange(true)
  const key = (name: RemoteKey, phase: KeyPress['phase']) =>
    home.onKey({ key: name, phase, event: { timeStamp: Date.now() } as KeyboardEvent })
  const press = (...names: RemoteKey[]) => {
    for (const name of names) {
      key(name, 'down')
      key(name, 'up')
    }
  }
  return { home, shown, ways, opened, reached, held, key, press }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the remote moves through all rows and back, and from the top row to the tabs', () => {
  const { home, press, ways } = openHome()
  const walk = (key: RemoteKey, times: number) =>
    Array.from({ length: times }, () => {
      press(key)
      return home.zone
    })
  expect(walk('down', 4)).toEqual(['begun', 'platforms', 'news', 'news'])
  expect(walk('up', 3)).toEqual(['platforms', 'begun', 'hero'])
  expect(ways.focusTopNavigation).not.toHaveBeenCalled()
  press('up')
  expect(ways.focusTopNavigation).toHaveBeenCalledOnce()
})

test('the arrows skip empty rows, but stop at one that is loading', () => {
  const { home, shown, press, opened } = openHome({ hero: [], begun: [], news: [] })
  expect([home.zone, home.isOnTop]).toEqual(['platforms', true])
  press('down')
  expect(home.zone).toBe('platforms')
  runInAction(() => (shown.loading = 'news'))
  press('down', 'ok')
  expect([home.zone, opened.mock.calls]).toEqual(['news', []])
  runInAction(() => Object.assign(shown, { loading: '', news: ['n1'] }))
  press('ok')
  expect(opened).toHaveBeenCalledExactlyOnceWith('n1')
})

test('OK does nothing in a row that is loading', () => {
  const { home, press } = openHome({ hero: [], loading: 'hero' })
  press('ok')
  expect(home.zone).toBe('hero')
})

test('OK opens a card; holding it runs the hold action once, without opening the card', async () => {
  const { home, opened, held, key, press } = openHome()
  press('down', 'right', 'ok')
  expect(opened).toHaveBeenCalledExactlyOnceWith('b')
  key('ok', 'down')
  expect(home.isHeld).toBe(true)
  await vi.advanceTimersByTimeAsync(700)
  key('ok', 'repeat')
  key('ok', 'up')
  expect(held).toHaveBeenCalledExactlyOnceWith('b')
  expect(opened).toHaveBeenCalledOnce()
  expect(home.isAt('begun', 1)).toBe(true)
})

test('the cursor moves up when its row becomes empty', async () => {
  const { home, key, press } = openHome({ begun: ['a'] })
  press('down')
  key('ok', 'down')
  await vi.advanceTimersByTimeAsync(700)
  expect(home.isAt('hero', 0)).toBe(true)
})

test('a key released on another page leaves no title held', async () => {
  const { home, held, key, press } = openHome()
  press('down')
  key('ok', 'down')
  home.onFocusChange(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect([held.mock.calls, home.isHeld]).toEqual([[], false])
})

test('the cursor stays on its card when the row is reordered, and returns to its last position there', () => {
  const { home, shown, press } = openHome()
  press('down', 'right', 'right')
  runInAction(() => (shown.begun = ['c', 'a', 'b']))
  expect(home.isAt('begun', 0)).toBe(true)
  press('up', 'down')
  runInAction(() => (shown.begun = ['b', 'c', 'a']))
  press('up')
  runInAction(() => (shown.begun = ['a', 'b', 'c']))
  press('down')
  expect(home.index).toBe(2)
})

test('a row that follows the cursor moves once per press, even with a held arrow, and OK moves to the row below', () => {
  const { home, reached, press, key } = openHome()
  press('down', 'down')
  expect(reached).not.toHaveBeenCalled()
  press('right')
  key('right', 'repeat')
  expect(reached).toHaveBeenCalledExactlyOnceWith('MAX')
  press('ok')
  expect(home.zone).toBe('news')
  key('right', 'down')
  key('right', 'repeat')
  expect(home.index).toBe(2)
})

test('the search key searches from every row', () => {
  const { ways, press } = openHome()
  for (let row = 0; row < 4; row++) press('search', 'down')
  expect(ways.search).toHaveBeenCalledTimes(4)
})
