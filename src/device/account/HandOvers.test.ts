/*
 * Tests hand-overs between devices that are connected to one shared cloud but have their own user,
 * clock, key store and database. A window's listener collects the states it is told, and the tests
 * wait for a phase before going on, because states arrive asynchronously. Time passes only when a
 * test advances a device's clock. Some tests replace a single method of the cloud or the store to
 * delay it or make it fail.
 */
import { expect, test, vi } from 'vitest'
import { ManualClock } from '../../core/clock'
import { openImports } from '../sources/imports.fixture'
import type { CodeState } from './api'
import { memoryAiKeys, startSharedCloud } from './cloud.fixture'
import { HandOvers } from './HandOvers'

/**
 * 24 characters that pass the format check, unlike the "hello" used further down.
 */
const key = `AIza${'k'.repeat(20)}`

async function startDevices() {
  const shared = await startSharedCloud()
  /** Connects a device whose clock may be wrong. */
  const connect = async (email: string, storedKey?: string, now = '1970-01-01') => {
    const cloud = await shared.connect()
    // Each device registers its own user, so a code has to work between different accounts.
    await cloud.createUser(email, 'contraseña')
    const clock = new ManualClock(now)
    const aiKeys = memoryAiKeys(storedKey)
    const { data } = openImports()
    // Wraps the real method: lists are really stored, yet a test can make one save fail or wait.
    const save = vi.fn(data.saveProvider.bind(data))
    const providers = () => ({ saveProvider: save, getAllProviders: () => data.getAllProviders() })
    return { cloud, clock, aiKeys, data, save, handOvers: new HandOvers({ cloud, clock, aiKeys, providers }) }
  }
  const tv = await connect('tv@example.com')
  // This clock is 129 years ahead of the TV's. If the phone judged a code's age by its own clock,
  // each code would seem long expired.
  const phone = await connect('phone@example.com', key, '2099-01-01')
  return { ...shared, connect, tv, phone }
}

/** The states reported to a window, and the code that it shows. */
function watch<Received>() {
  const states: CodeState<Received>[] = []
  return {
    listener: (state: CodeState<Received>) => void states.push(state),
    phase: (phase: CodeState<Received>['phase']) =>
      vi.waitFor(() => expect(states.at(-1)?.phase).toBe(phase)),
    last: () => states.at(-1),
    // Later phases carry no code, so this looks for the last state that had one. It still works
    // after "received".
    code: () => states.flatMap(state => (state.phase === 'waiting' ? [state.code] : [])).at(-1)!,
  }
}

test('a key goes from the phone to the TV once, whatever their clocks say', async () => {
  const { tv, phone, connect, cloud } = await startDevices()
  const shown = watch<true>()
  await tv.handOvers.receiveAiKey(shown.listener)
  await shown.phase('waiting')
  // A code has six characters, and never contains 0 or 1.
  expect(shown.last()).toMatchObject({ secondsLeft: 180, code: expect.stringMatching(/^[A-Z2-9]{6}$/) })

  const keyless = await connect('new@example.com')
  // The missing key is noticed before the code is claimed, so the code stays usable for the phone.
  expect(await keyless.handOvers.sendAiKey(shown.code())).toBe('noKey')
  expect(await phone.handOvers.sendAiKey('AAAAAA')).toBe('unknown')
  // The code becomes part of a document's path, where a slash would start a new segment.
  expect(await phone.handOvers.sendAiKey('A/B/CD')).toBe('unknown')
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('done')
  await shown.phase('received')
  expect(tv.aiKeys).toMatchObject({ key, isUsed: true })
  // The document held the key, so it is removed once the TV has stored it.
  await vi.waitFor(() => expect(cloud.documents.get(`ai_key_transfer/${shown.code()}`)).toBeUndefined())
  // If the response was lost, the phone sends the key again.
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('done')
  // This device has the same key but another user. The repeated request is answered with "done"
  // only for the phone that used the code.
  const second = await connect('second@example.com', key)
  expect(await second.handOvers.sendAiKey(shown.code())).toBe('unknown')
})

test('ignores an invalid key and keeps the stored one', async () => {
  const { tv, phone } = await startDevices()
  tv.aiKeys.key = 'old'
  const shown = watch<true>()
  await tv.handOvers.receiveAiKey(shown.listener)
  await shown.phase('waiting')
  const path = `ai_key_transfer/${shown.code()}`
  // Writes to the document directly, because `sendAiKey` would send the phone's valid key.
  await phone.cloud.documents.update(path, { status: 'transferred', apiKey: 'hello' })
  // The rejected key has still used up the code, so a valid one can't follow it.
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('used')
  // These are the 180 seconds that a code lasts. The window ends at "expired", as nothing usable
  // came.
  await tv.clock.advanceSettled(180_000)
  await shown.phase('expired')
  expect(tv.aiKeys.key).toBe('old')
})

test('stores a list as it was typed, and keeps its password on the device', async () => {
  const { tv, phone } = await startDevices()
  const shown = watch<{ id: number }>()
  await tv.handOvers.receiveList(shown.listener)
  await shown.phase('waiting')
  // The spaces around the address and the password must be gone when the list is stored.
  const account = { baseUrl: ' http://tv.example ', username: 'eva', password: 'faro-7 ' }
  // "M3U" in capitals isn't "m3u", so this counts as an Xtream list. The blank name is replaced by
  // the default one.
  const typed = { status: 'completed', providerType: 'M3U', providerName: ' ', ...account }
  await phone.cloud.documents.update(`pairing_sessions/${shown.code()}`, typed)
  await shown.phase('received')
  const { received } = shown.last() as { received: { id: number } }
  // Searching the whole text finds the password in whichever field it might appear.
  expect(JSON.stringify(received)).not.toContain('faro-7')
  expect(await tv.data.getProviderById(received.id)).toMatchObject({
    isM3u: false,
    name: 'Lista TV',
    xtreamBaseUrl: 'http://tv.example',
    xtreamUser: 'eva',
    xtreamPassword: 'faro-7',
  })
})

test('a key arrives even if the TV was asleep when it was sent', async () => {
  const { tv, phone } = await startDevices()
  const shown = watch<true>()
  // This listener never reports a change, as if the TV had slept through it. Only reading the
  // document can now reveal the key.
  vi.spyOn(tv.cloud.documents, 'listen').mockResolvedValue({ [Symbol.dispose]() {} })
  const read = vi.spyOn(tv.cloud.documents, 'read').mockRejectedValue(new Error('No connection yet'))
  await tv.handOvers.receiveAiKey(shown.listener)
  await shown.phase('waiting')
  // 180 - 59.4 leaves 120.6 seconds, which are shown rounded up as 121.
  tv.clock.advance(59_400)
  expect(shown.last()).toMatchObject({ secondsLeft: 121 })
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('done')
  // 184.4 seconds have now passed. While the document can't be read, the TV doesn't know whether a
  // key has come, so it must not report that the code has expired.
  await tv.clock.advanceSettled(125_000)
  expect(shown.last()?.phase).toBe('waiting')
  read.mockRestore()
  await tv.clock.advanceSettled(1000)
  await shown.phase('received')
  expect(tv.aiKeys.key).toBe(key)
})

test('a code that was slow to arrive doesn’t expire while a phone can still use it', async () => {
  const { tv, phone } = await startDevices()
  const shown = watch<true>()
  const write = tv.cloud.documents.write.bind(tv.cloud.documents)
  // Storing the code takes five seconds of the TV's time.
  vi.spyOn(tv.cloud.documents, 'write').mockImplementationOnce(async writes => {
    tv.clock.advance(5000)
    await write(writes)
  })
  await tv.handOvers.receiveAiKey(shown.listener)
  await shown.phase('waiting')
  // 183 seconds after the request, but only 178 after the code was stored, so two are left.
  // Counting from the request would have ended the code already.
  await tv.clock.advanceSettled(178_000)
  expect(shown.last()).toMatchObject({ phase: 'waiting', secondsLeft: 2 })
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('done')
  await shown.phase('received')
})

test.each([-3_600_000, 3_600_000])('a code survives when its TV’s clock is changed by %d ms', async by => {
  const { tv, phone } = await startDevices()
  const shown = watch<true>()
  await tv.handOvers.receiveAiKey(shown.listener)
  await shown.phase('waiting')
  const now = tv.clock.now.bind(tv.clock)
  // Only the time of day jumps; timers run on as before. A deadline compared with `now()` would
  // have passed at once an hour ahead, and would show over 3,700 seconds an hour back.
  vi.spyOn(tv.clock, 'now').mockImplementation(() => now() + by)
  await tv.clock.advanceSettled(1000)
  await vi.waitFor(() => expect(shown.last()).toMatchObject({ phase: 'waiting', secondsLeft: 179 }))
  expect(await phone.handOvers.sendAiKey(shown.code())).toBe('done')
  await shown.phase('received')
})

test('closing a window removes its code, but nothing that is already arriving', async () => {
  const { tv, phone, cloud } = await startDevices()
  const shown = watch<{ name: string }>()
  const first = await tv.handOvers.receiveList(shown.listener)
  await shown.phase('waiting')
  const path = `pairing_sessions/${shown.code()}`
  first[Symbol.dispose]()
  await vi.waitFor(() => expect(cloud.documents.get(path)).toBeUndefined())

  const second = await tv.handOvers.receiveList(shown.listener)
  // Until the second code is shown, `code()` still returns the first.
  await vi.waitFor(() => expect(path).not.toContain(shown.code()))
  let store!: () => void
  const { save } = tv
  const saved = save.getMockImplementation()!
  // Holds the save until `store()` is called, so that the window can be closed between arrival and
  // storage.
  save.mockImplementationOnce(async list => {
    await new Promise<void>(resolve => (store = resolve))
    return saved(list)
  })
  const list = { status: 'completed', providerType: 'm3u', providerName: 'Casa', m3uUrl: 'http://a/b' }
  await phone.cloud.documents.update(`pairing_sessions/${shown.code()}`, list)
  await shown.phase('arriving')
  // Closing now must not cancel the save, and the listener is still told how it ended.
  second[Symbol.dispose]()
  store()
  await shown.phase('received')
  expect(shown.last()).toMatchObject({ received: { name: 'Casa' } })
})

test('tells the window if there is no service or no user, or if the store is closed', async () => {
  const { tv, phone, shut, open } = await startDevices()
  const shown = watch()
  tv.save.mockRejectedValueOnce(new Error('The disk is full'))
  await tv.handOvers.receiveList(shown.listener)
  await shown.phase('waiting')
  // A list without any fields can still be created, so the full disk is the only thing that fails
  // here.
  await phone.cloud.documents.update(`pairing_sessions/${shown.code()}`, { status: 'completed' })
  await shown.phase('failed')
  expect(shown.last()).toMatchObject({ step: 'keeping', reason: 'The disk is full' })

  shut()
  await expect(phone.handOvers.confirmTv('ABC234')).rejects.toThrow('el servicio no responde.')
  await tv.handOvers.receiveList(shown.listener)
  await vi.waitFor(() =>
    expect(shown.last()).toMatchObject({ step: 'code', reason: 'el servicio no responde.' }),
  )
  // The service is back, so the missing user is the only reason left.
  await open()
  await tv.cloud.signOut()
  await tv.handOvers.receiveList(shown.listener)
  // No waiting is needed: this state is reported before `receiveList` resolves.
  expect(shown.last()).toMatchObject({ step: 'user' })
})
