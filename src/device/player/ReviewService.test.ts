import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { memoryPreferences } from '../../core/preferences'
import { ReviewService } from './ReviewService'

test('asks for a review after three titles watched for two minutes, and not again for 60 days', async () => {
  const clock = new ManualClock()
  let requests = 0
  const store = { isAvailable: async () => true, request: async () => void requests++ }
  const reviews = new ReviewService(memoryPreferences(), store, clock)
  const watch = async (...titles: string[]) => {
    for (const title of titles) await reviews.recordMeaningfulPlay(title, 120)
    return requests
  }
  await reviews.recordMeaningfulPlay('short', 119)
  expect(await watch('a', 'b', 'b', 'a')).toBe(0)
  expect(await watch('c')).toBe(1)
  clock.advance(59 * 24 * 3_600_000)
  expect(await watch('d', 'e', 'f')).toBe(1)
  clock.advance(24 * 3_600_000)
  expect(await watch('d', 'e', 'f')).toBe(2)
})

test('without a store, forgets what an earlier version has remembered', async () => {
  const preferences = memoryPreferences({ review_meaningful_plays: ['a', 'b'] })
  await new ReviewService(preferences).recordMeaningfulPlay('c', 120)
  expect(preferences.keys()).toEqual([])
})
