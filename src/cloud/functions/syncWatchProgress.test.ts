import { expect, test } from 'vitest'
import { startCloud } from '../cloud.fixture'

test('keeps the latest progress of each title', async () => {
  const { cloud, door } = startCloud()
  const { user, token } = await door.createUser('eva@example.com', 'contraseña')
  const session = await door.resume(token)
  const item = (updatedAtMs: number, lastPosition: number, episodeId = '') => ({
    streamId: 'http://tv.test/movie/@7:user/@7:password/1.mkv',
    episodeId,
    type: 'movie',
    logo: null,
    lastPosition,
    updatedAtMs,
  })
  await session.call('syncWatchProgress', { items: [item(2, 120), item(2, 30, 'e1')] })
  // A device that was offline for a long time reports late.
  await session.call('syncWatchProgress', { items: [item(1, 60), item(3, 90, 'e1')] })
  // A device whose clock is a day ahead doesn't prevent later updates from others.
  await session.call('syncWatchProgress', { items: [item(Date.now() + 86_400_000, 10, 'e2')] })
  await session.call('syncWatchProgress', { items: [item(Date.now(), 20, 'e2')] })
  // Progress that an earlier version stored with a future time doesn't prevent later updates either.
  await session.call('syncWatchProgress', { items: [item(4, 40, 'e3')] })
  const postpone = `UPDATE Document SET fields = json_set(fields, '$.updatedAtMs', ?)
    WHERE fields ->> 'episodeId' = 'e3'`
  cloud.db.prepare(postpone).run(Date.now() + 86_400_000)
  await session.call('syncWatchProgress', { items: [item(Date.now(), 50, 'e3')] })

  const kept = cloud.db
    .prepare('SELECT fields FROM Document WHERE owner = ?')
    .pluck()
    .all(user.uid) as string[]
  const positions = kept.map(fields => JSON.parse(fields).lastPosition)
  expect(positions.sort()).toEqual([120, 20, 50, 90])

  for (const payload of [null, { items: 'all' }, { items: [5] }, { items: Array(101).fill(item(1, 1)) }]) {
    await expect(session.call('syncWatchProgress', payload)).rejects.toMatchObject({
      code: 'invalid-argument',
    })
  }
  await expect(session.call('toString', {})).rejects.toMatchObject({ code: 'not-found' })
})
