import { expect, test } from 'vitest'
import { CloudError } from '../../core/account/cloudError'
import type { User } from '../../core/account/user'
import { ManualClock } from '../../core/clock'
import { memoryPreferences } from '../../core/preferences'
import { WatchProgressSync } from './WatchProgressSync'

const record = { providerId: 7, type: 'movie', name: 'Ceniza', position: 300, duration: 5400 } as const

/** A cloud that records its calls, and answers when the test lets it. */
class FakeCloud {
  progressEveryMs = 0
  readonly calls: { streamId: string; lastPosition: number }[][] = []
  currentUser: User | null = { uid: 'eva' } as User
  answer: () => Promise<unknown> = async () => {}
  call = async (name: string, payload: object) => {
    expect(name).toBe('syncWatchProgress')
    this.calls.push((payload as { items: { streamId: string; lastPosition: number }[] }).items)
    return this.answer()
  }
}

function newSync(stored: Record<string, string> = {}) {
  const cloud = new FakeCloud()
  const clock = new ManualClock()
  const preferences = memoryPreferences(stored)
  return { cloud, clock, preferences, sync: new WatchProgressSync(preferences, cloud, clock) }
}

test('sends a long queue from earlier runs in batches of twenty', async () => {
  const items = Array.from({ length: 45 }, (_, index) => ({ streamId: `film ${index}`, type: 'movie' }))
  const { cloud, clock, preferences, sync } = newSync({ watch_progress_sync_queue_v1: JSON.stringify(items) })
  sync.start()
  await clock.advanceSettled(100_000)
  expect(cloud.calls.map(({ length }) => length)).toEqual([20, 20, 5])
  expect(preferences.get('watch_progress_sync_queue_v1')).toBe('[]')
})

test('waits 20 s after a failure, then sends the latest progress of each title', async () => {
  const { cloud, clock, sync } = newSync({ watch_progress_sync_queue_v1: 'no list' })
  cloud.answer = async () => {
    throw new Error('unavailable')
  }
  for (let position = 1; position <= 10; position++) {
    await sync.enqueue({ ...record, streamId: 'film', position })
    await clock.advanceSettled(1000)
  }
  expect(cloud.calls).toHaveLength(1)
  cloud.answer = async () => {}
  await clock.advanceSettled(20_000)
  expect(cloud.calls.at(-1)).toMatchObject([
    { streamId: 'film', lastPosition: 10, totalDuration: 5400, logo: null, isFinished: false },
  ])
  await clock.advanceSettled(60_000)
  expect(cloud.calls).toHaveLength(2)
})

test('items that the cloud refuses as invalid don’t block the others, and embedded pictures aren’t sent', async () => {
  const { cloud, clock, preferences, sync } = newSync()
  cloud.answer = async () => {
    const isRefused = cloud.calls.at(-1)!.some(({ streamId }) => streamId === 'film 3')
    if (isRefused) throw new CloudError('functions', 'invalid-argument')
  }
  for (let film = 0; film < 6; film++) {
    await sync.enqueue({ ...record, streamId: `film ${film}`, logo: `data:${'A'.repeat(64_000)}` })
  }
  await clock.advanceSettled(60_000)
  const arrived = cloud.calls.filter(items => items.every(({ streamId }) => streamId !== 'film 3')).flat()
  expect(arrived.map(({ streamId }) => streamId)).toEqual(['film 0', 'film 1', 'film 2', 'film 4', 'film 5'])
  expect(arrived[0]).toMatchObject({ logo: null })
  expect(preferences.get('watch_progress_sync_queue_v1')).toBe('[]')
})

test('sends to a busy cloud only now and then, but a long queue without pauses', async () => {
  const items = Array.from({ length: 21 }, (_, index) => ({ streamId: `film ${index}`, type: 'movie' }))
  const { cloud, clock, sync } = newSync({ watch_progress_sync_queue_v1: JSON.stringify(items) })
  cloud.progressEveryMs = 300_000
  sync.start()
  await clock.advanceSettled(50_000)
  expect(cloud.calls.map(({ length }) => length)).toEqual([20, 1])
  for (let position = 15; position <= 285; position += 15) {
    await sync.enqueue({ ...record, streamId: 'film', position })
    await clock.advanceSettled(15_000)
  }
  expect(cloud.calls).toHaveLength(2)
  await clock.advanceSettled(40_000)
  expect(cloud.calls.at(-1)).toMatchObject([{ streamId: 'film', lastPosition: 285 }])
})

test('keeps progress made while older progress is being sent', async () => {
  const { cloud, clock, sync } = newSync()
  let arrive = () => {}
  cloud.answer = () => new Promise<void>(resolve => (arrive = resolve))
  await sync.enqueue({ ...record, streamId: 'film', position: 300 })
  await clock.advanceSettled(0)
  await sync.enqueue({ ...record, streamId: 'film', position: 315 })
  arrive()
  await clock.advanceSettled(25_000)
  expect(cloud.calls.map(([item]) => item!.lastPosition)).toEqual([300, 315])
})

test('never sends progress to another user’s account', async () => {
  const { cloud, clock, sync } = newSync()
  cloud.answer = async () => {
    throw new Error('unavailable')
  }
  await sync.enqueue({ ...record, streamId: 'film of eva' })
  cloud.answer = async () => {}
  cloud.currentUser = { uid: 'leo' } as User
  await clock.advanceSettled(30_000)
  await sync.enqueue({ ...record, streamId: 'film of leo' })
  await clock.advanceSettled(30_000)
  cloud.currentUser = { uid: 'eva' } as User
  await clock.advanceSettled(30_000)
  expect(cloud.calls.map(([item]) => item!.streamId)).toEqual(['film of eva', 'film of leo', 'film of eva'])
})
