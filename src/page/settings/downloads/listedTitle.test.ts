/*
 * Checks how `listedTitle` turns downloads into playable titles, using one film and one series in
 * the same list and a small in-memory lookup. The cases cover a film, an episode with its
 * downloaded neighbor, and two downloads whose titles the list lacks.
 */
import { expect, test } from 'vitest'
import { newStreamItem } from '../../../core/catalog'
import type { DownloadAsset } from '../../../core/downloads/downloadAsset'
import type { AppObjects } from '../../window/AppObjects'
import { listedTitle } from './listedTitle'

const address = (path: string) => `http://tv.example/${path}`
const film = newStreamItem({ name: 'Norte', url: address('movie/12.mp4'), categoryName: '', providerId: 7 })
const series = newStreamItem({ name: 'Marea', url: address('series/9.ts'), categoryName: '', providerId: 7 })

const kept = { status: 'completed', providerId: 7, episode: null } as DownloadAsset
const keptFilm: DownloadAsset = { ...kept, streamType: 'movie', title: 'Norte', sourceUrl: film.url }
/**
 * The id is the episode number followed by 0, so episode 3 has the id "30", which the expectations
 * below refer to.
 */
function keptEpisode(episodeNumber: number, seriesKey = series.url): DownloadAsset {
  const title = `Parte ${episodeNumber}`
  const id = `${episodeNumber}0`
  const listed = { id, title, episodeNumber, containerExtension: 'mkv', plot: null }
  return {
    ...kept,
    streamType: 'series',
    title: `Marea — ${title}`,
    sourceUrl: address(`series/${id}.mkv`),
    episode: { ...listed, seriesKey, seasonKey: '2' },
  }
}

test('a download plays as on the page of its title, as long as its list has that', async () => {
  // Episode 3 precedes episode 2 here, yet the expected season runs from "20" to "30", so episode
  // 3 has index 1. The episode of the other series must not appear in it.
  const newestFirst = [keptEpisode(3), keptEpisode(1, address('series/8.ts')), keptFilm, keptEpisode(2)]
  const data = {
    getStreamsInKeySet: async (_: number, keys: string[]) =>
      [film, series].filter(({ url }) => keys.includes(url)),
  }
  const app = { device: { data }, downloads: { newestFirst } } as unknown as AppObjects
  expect(await listedTitle(app, keptFilm)).toEqual({ type: 'movie', film })
  expect(await listedTitle(app, newestFirst[0]!)).toMatchObject({
    type: 'episode',
    series,
    seasons: { 2: [{ id: '20' }, { id: '30' }] },
    seasonKey: '2',
    index: 1,
    isPartial: true,
  })
  // Neither `series/8.ts` nor `movie/13.mp4` is in the list, so the lookup comes back empty for
  // both.
  expect(await listedTitle(app, newestFirst[1]!)).toBeUndefined()
  expect(await listedTitle(app, { ...keptFilm, sourceUrl: address('movie/13.mp4') })).toBeUndefined()
})
