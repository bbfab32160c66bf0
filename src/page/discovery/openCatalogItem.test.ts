/*
 * Checks where `openCatalogItem` sends each type of item, with the player and the details page
 * replaced by mocks. The tests look only at the arguments those mocks received, and the app is a
 * stub with one provider and a fixed group of two channels.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { newProvider, newStreamItem, type StreamItem } from '../../core/catalog'
import { openTitleDetails } from '../details/openTitleDetails'
import { startPlayback } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'
import { openCatalogItem } from './openCatalogItem'

vi.mock('../player/startPlayback', () => ({ startPlayback: vi.fn(async () => ({})) }))
vi.mock('../details/openTitleDetails', () => ({ openTitleDetails: vi.fn(async () => {}) }))

/**
 * The provider id is that of the only provider in `app`, which the group look-up needs.
 */
const item = (type: 'live' | 'movie' | 'series', name: string, categoryName = 'ES | Noticias') =>
  newStreamItem({ type, name, url: `http://tv.example/${name}`, categoryName, providerId: 7 })

const group = [item('live', 'Uno'), item('live', 'Dos')]
const app = {
  catalog: { providers: [{ ...newProvider({ name: 'Casa', isM3u: true }), id: 7 }] },
  device: { data: { findStreamsPage: vi.fn(async () => group) } },
} as unknown as AppObjects

/**
 * Skips the first argument, the app.
 */
const played = () => vi.mocked(startPlayback).mock.calls.map(([, what, options]) => ({ what, options }))
const names = (channels: readonly StreamItem[] | undefined) => channels?.map(({ name }) => name)
/**
 * Reads the first recorded call only, so a test that opens a second channel must clear the mocks
 * in between.
 */
const zapList = () => {
  const { what } = played()[0]!
  return what.type === 'live' ? what.zapList : undefined
}

beforeEach(() => void vi.clearAllMocks())

test('a channel plays immediately, and soon the viewer can zap through its group', async () => {
  await openCatalogItem(app, group[1]!)
  expect(zapList()?.label).toBe('ES | Noticias')
  // The list starts with "Dos" alone and is replaced once the page of channels arrives. `channels`
  // is a getter, so each attempt reads the current list.
  await vi.waitFor(() => expect(names(zapList()?.channels)).toEqual(['Uno', 'Dos']))
})

test('zaps through search results rather than the group, and through nothing without a group', async () => {
  const channelList = { label: 'Resultados', channels: [group[0]!] }
  await openCatalogItem(app, group[0]!, { channelList })
  expect(zapList()).toBe(channelList)
  vi.clearAllMocks()
  // The blank category is trimmed to nothing, so there is no group to zap through.
  await openCatalogItem(app, item('live', 'Solo', ' '))
  expect(zapList()).toBeUndefined()
})

test('a film plays, after asking whether to resume it, and a series opens its page', async () => {
  // The call also passes `returnsToOpener` as undefined, which `toEqual` ignores.
  await openCatalogItem(app, item('movie', 'Marea'))
  // By default, `startPlayback` asks.
  expect(played()[0]!.options).toEqual({ entersHistory: false })
  const series = item('series', 'Puerto')
  await openCatalogItem(app, series)
  expect(openTitleDetails).toHaveBeenCalledExactlyOnceWith(series)
  // The one call is the film's, so the series started no playback.
  expect(startPlayback).toHaveBeenCalledOnce()
})
