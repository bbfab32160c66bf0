import { expect, test } from 'vitest'
import { newStreamItem } from '../catalog'
import { nextEpisodePlace } from '../player/episodes'
import { listedSeasons } from './listedSeasons'

const item = (name: string, categoryName = 'Series') =>
  newStreamItem({ name, categoryName, url: `http://tv.example/${categoryName}/${name}` })

test.each([
  ['Dark S01E02', 'Dark S01 E10'],
  ['Dark S01 E10', 'Dark S02E01'],
  ['Dark S02E01', undefined],
])('in an M3U list, "%s" is followed by "%s"', (name, next) => {
  const copies = ['Dark S02E01', 'Dark S01 E10', 'Dark S01E02', 'Dark'].flatMap(copy => [
    item(copy, 'Series 4K'),
    item(copy),
  ])
  const { seasons, place } = listedSeasons(item(name), copies)!
  const following = nextEpisodePlace({ seasons, ...place })
  const { id } = (following && seasons[following.seasonKey]![following.index]) ?? {}
  expect(id).toBe(next && item(next).url)
})

test('nothing follows an item without an episode number', () => {
  expect(listedSeasons(item('Dark'), [item('Dark S01E01')])).toBeUndefined()
})
