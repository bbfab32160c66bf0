import { expect, test } from 'vitest'
import type { WatchHistory } from '../catalog'
import { begunTitles } from './recentWatches'

const record = (streamId: string, fields: Partial<WatchHistory> = {}) =>
  ({ streamId, type: 'movie', lastPosition: 60, isFinished: false, updatedAt: 0, ...fields }) as WatchHistory

test('each begun title is offered once, by its newest record, and only so many', () => {
  const history = [
    record('serie', { type: 'series', episodeId: '12' }),
    record('opened', { lastPosition: 0 }),
    record('channel', { type: 'live', lastPosition: 0 }),
    record('serie', { type: 'series', episodeId: '11' }),
    ...Array.from({ length: 30 }, (_, i) => record(`film ${i}`)),
  ]
  const begun = begunTitles(history, 12)
  expect(begun.slice(0, 3).map(({ key }) => key)).toEqual(['serie', 'channel', 'film 0'])
  expect(begun[0]!.record.episodeId).toBe('12')
  expect(begun).toHaveLength(12)
})
