import { expect, test } from 'vitest'
import type { DownloadAsset } from './downloadAsset'
import { itemOfDownload, movedDownload, toldEpisode } from './movedDownload'

const at = (server: string, file: string) => `http://${server}.example/series/@7:user/@7:password/${file}`

const episode = {
  id: '5',
  title: 'La crecida',
  episodeNumber: 3,
  containerExtension: 'mkv',
  plot: null,
  seasonKey: '1',
  seriesKey: at('old', '9.ts'),
}
const kept = {
  assetId: 'kept_1',
  title: 'Marea — La crecida',
  streamType: 'series',
  sourceUrl: at('old', '5.mkv'),
  episode,
} as DownloadAsset

test('a downloaded episode follows its series and, if ids change, its place among the episodes', () => {
  expect(itemOfDownload(kept)).toEqual({ url: at('old', '9.ts'), name: 'Marea', type: 'series' })
  const elsewhere = movedDownload(kept, { url: at('new', '9.ts'), name: 'Marea 4K' })
  expect(elsewhere).toMatchObject({ title: 'Marea 4K — La crecida', sourceUrl: at('new', '5.mkv') })

  const renumbered = { ...kept, ...movedDownload(kept, { url: at('new', '70.ts'), name: 'Marea' }) }
  // The series has a new id, so episode "5" may now belong to another series. Until the episode's new id is known, the
  // address contains the download's id.
  expect(renumbered.sourceUrl).toBe(at('new', 'kept_1.mkv'))
  const season = ['50', '51', '52'].map((id, i) => ({ ...episode, id, episodeNumber: i + 1 }))
  expect(toldEpisode(renumbered, { 1: season, 2: [episode] })).toMatchObject({
    sourceUrl: at('new', '52.mkv'),
    episode: { id: '52', seriesKey: at('new', '70.ts') },
  })
})

test('a series’ name may contain the dash that separates it from its episode', () => {
  const withDash = { ...kept, title: 'ES — Marea — La crecida' }
  expect(itemOfDownload(withDash)?.name).toBe('ES — Marea')
  const season = [{ ...episode, id: '6', title: 'La bajada — Final' }]
  const told = { ...withDash, ...toldEpisode(withDash, { 1: season }) }
  expect(told.title).toBe('ES — Marea — La bajada — Final')
  expect(itemOfDownload(told)?.name).toBe('ES — Marea')
  expect(itemOfDownload({ ...kept, title: 'Marea — S01E03' })?.name).toBe('Marea')
})

test('a downloaded episode only gets another file address if its server says so', () => {
  const told = (containerExtension: string) => toldEpisode(kept, { 1: [{ ...episode, containerExtension }] })
  expect(told('mp4')?.sourceUrl).toBe(at('old', '5.mp4'))
  expect([told('mkv'), toldEpisode(kept, {})]).toEqual([undefined, undefined])
})
