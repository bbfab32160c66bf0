import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startWorld, type World } from '../../../test/world'
import { oddAnswers } from '../../../test/world/model'
import { startCloud } from '../cloud.fixture'

let world: World
beforeAll(async () => {
  world = await startWorld()
  vi.stubEnv('TELVANE_MODEL_API', world.model.base)
})
afterAll(async () => {
  vi.unstubAllEnvs()
  await world.close()
})

test('users without a key get search terms from the service, up to a daily limit', async () => {
  const { door, clock } = startCloud()
  const sessionOf = async (email: string) => door.resume((await door.createUser(email, 'contraseña')).token)
  const session = await sessionOf('eva@example.com')
  const ask = (phrase: unknown = 'algo de miedo', mode = 'search') =>
    session.call('geminiProxy', { phrase, mode })
  const refusedWith = (code: string) => ({ service: 'functions', code })

  await expect(ask()).rejects.toMatchObject(refusedWith('failed-precondition'))
  vi.stubEnv('TELVANE_MODEL_KEY', world.model.key)
  for (const phrase of [undefined, '', 5, 'x'.repeat(501)])
    await expect(session.call('geminiProxy', { phrase, mode: 'search' })).rejects.toMatchObject(
      refusedWith('invalid-argument'),
    )
  await expect(ask('cine', 'write')).rejects.toMatchObject(refusedWith('invalid-argument'))

  const mend = world.spoil(':generateContent', oddAnswers.noJson)
  await expect(ask()).rejects.toMatchObject(refusedWith('unavailable'))
  mend()
  for (let i = 1; i < 50; i++)
    expect(await ask()).toMatchObject({ terms: expect.arrayContaining(['terror']) })
  await expect(ask()).rejects.toMatchObject(refusedWith('resource-exhausted'))
  const other = await sessionOf('leo@example.com')
  expect(await other.call('geminiProxy', { phrase: 'noticias', mode: 'search' })).toBeTruthy()
  clock.advance(24 * 60 * 60_000)
  expect(await ask()).toBeTruthy()
})
