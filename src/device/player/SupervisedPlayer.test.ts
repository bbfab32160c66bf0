import { expect, test } from 'vitest'
import { channel, film, TestPlayer } from './player.fixture'

const other = (number: number) => `http://host/live/@7:user/@7:password/${number}.ts`

test.each([
  ['a channel', channel, false, 10],
  ['a channel on a TV', channel, true, 12],
  ['a film', film, true, 10],
])('reopens %s that freezes, but not again within 12 s', async (_what, session, isTvDevice, seconds) => {
  const player = new TestPlayer({ isTvDevice })
  await player.open(session)
  await player.wait(5)
  await player.wait(seconds - 1, { frozen: true })
  expect(player.opened).toHaveLength(1)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(2)
  expect(player.state).toMatchObject({ health: 'ready', playing: true, recoveries: 1 })
  await player.wait(11, { frozen: true })
  expect(player.opened).toHaveLength(2)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(3)
})

test('retries a refused channel, which counts as recovering at first and then as failed', async () => {
  const player = new TestPlayer()
  player.media.answer = 'fails'
  await player.open(channel)
  expect(player.state).toMatchObject({ health: 'error', recovering: true })
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(2)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(2)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(3)
  await player.wait(11, { frozen: true })
  expect([player.opened.length, player.state.recovering]).toEqual([3, true])
  await player.wait(1, { frozen: true })
  expect([player.opened.length, player.state.recovering]).toEqual([4, false])

  player.media.answer = 'plays'
  await player.wait(12, { frozen: true })
  await player.wait(1)
  expect(player.state).toMatchObject({ health: 'ready', playing: true, recovering: false, error: undefined })
  player.media.answer = 'fails'
  await player.reload()
  expect(player.state.recovering).toBe(true)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(7)
})

test('a channel without a picture for 30 s counts as frozen, even while it is being opened', async () => {
  const player = new TestPlayer()
  await player.open(channel)
  player.media.events!.buffering(true)
  await player.wait(29, { frozen: true })
  expect(player.opened).toHaveLength(1)
  player.media.answer = 'hangs'
  await player.wait(1, { frozen: true })
  expect([player.opened.length, player.state.health]).toEqual([2, 'initializing'])
  await player.wait(30, { frozen: true })
  const error = { details: 'The channel took too long to open' }
  expect(player.state).toMatchObject({ health: 'error', recovering: true, error })
  await player.wait(3, { frozen: true })
  expect(player.opened).toHaveLength(3)
})

test('doesn’t reopen a film while it is paused or buffering, or right after a jump', async () => {
  const player = new TestPlayer()
  await player.open(film)
  await player.pause()
  await player.wait(60, { frozen: true })
  await player.play()
  player.media.events!.buffering(true)
  await player.wait(60, { frozen: true })
  player.media.events!.buffering(false)
  await player.wait(9, { frozen: true })
  await player.seek(30_000)
  await player.wait(9, { frozen: true })
  expect(player.opened).toHaveLength(1)
})

test('immediately reopens a channel if its server ends it, and keeps it playing', async () => {
  const player = new TestPlayer()
  await player.open(channel)
  await player.wait(5)
  player.media.breakOff(5000)
  expect(player.state.playing).toBe(true)
  await player.wait(1, { frozen: true })
  expect(player.opened).toHaveLength(2)
})

test('zapping doesn’t wait for a server that hangs, and keeps mute and rate', async () => {
  const player = new TestPlayer()
  await player.open({ ...channel, muted: true, rate: 1.5 })
  player.media.answer = 'hangs'
  const first = player.switchLiveChannel('Dos', other(2))
  await player.wait(1, { frozen: true })
  const second = player.switchLiveChannel('Tres', other(3))
  player.media.answer = 'plays'
  const third = player.switchLiveChannel('Cuatro', other(4))
  await Promise.all([first, second, third])
  expect(player.opened).toEqual(['1.ts', '2.ts', '4.ts'])
  expect(player.state).toMatchObject({ title: 'Cuatro', health: 'ready', muted: true, rate: 1.5 })
  expect(player.states.map(({ health }) => health)).not.toContain('error')
  expect([...new Set(player.states.map(({ title }) => title))]).toEqual(['Faro', 'Dos', 'Tres', 'Cuatro'])
})

test('counts reloads until another address is opened', async () => {
  const player = new TestPlayer()
  await player.open(channel)
  await Promise.all([player.reload('engineError'), player.reload()])
  expect(player.state.recoveries).toBe(2)
  await player.open(channel)
  expect(player.state.recoveries).toBe(2)
  await player.switchLiveChannel('Dos', other(2))
  expect(player.state.recoveries).toBe(0)
})

test('a disposed player cancels pending openings, sends no more states and opens nothing more', async () => {
  const player = new TestPlayer()
  player.media.answer = 'hangs'
  const running = player.open(channel)
  const waiting = player.open(film)
  const [, refused] = await Promise.allSettled([player.dispose(), waiting, running])
  expect(refused).toMatchObject({ status: 'rejected', reason: { message: 'Engine disposed' } })
  expect(player.media.disposed).toBe(true)
  const told = player.states.length
  await player.reload()
  await expect(player.open(channel)).rejects.toThrow('Engine disposed')
  await player.wait(60, { frozen: true })
  expect(player.states).toHaveLength(told)
  expect(player.states.map(({ health }) => health)).not.toContain('disposed')
})
