import { afterAll, beforeAll, expect, test } from 'vitest'
import { startWorld, type World } from '.'

let world: World
beforeAll(async () => {
  world = await startWorld()
})
afterAll(() => world.close())

test('the list names channels, films and episodes with addresses that answer', async () => {
  const response = await fetch(world.playlistUrl)
  const lines = (await response.text()).split('\n')
  expect(lines[0]).toBe('#EXTM3U')
  const nimbo = lines.findIndex(line => line.endsWith(',Nimbo 24H'))
  expect(lines[nimbo]).toContain('group-title="ES | Noticias"')
  const stream = await fetch(lines[nimbo + 1]!)
  expect(stream.status).toBe(200)
  await stream.body!.cancel()
}, 30_000)

test('a channel starts two seconds ahead and goes on in real time', async () => {
  const { server, user, password } = world.account
  const response = await fetch(`${server}/live/${user}/${password}/1001.ts`)
  const startedAt = Date.now()
  const arrivals: number[] = []
  for await (const _ of response.body!) {
    arrivals.push(Date.now() - startedAt)
    if (arrivals.at(-1)! > 2500) break
  }
  expect(arrivals[0]).toBeLessThan(500)
  expect(arrivals.length).toBeGreaterThan(2)
}, 30_000)

test('the log has headers as they were sent, faults come and go', async () => {
  const address = `${world.playlistUrl}?x=1`
  const restore = world.spoil('x=1', { status: 503, times: 1 })
  expect((await fetch(address, { headers: { 'X-Seen': 'Yes' } })).status).toBe(503)
  expect((await fetch(address)).status).toBe(200)
  restore()
  const [first] = world.requests.filter(request => request.address.endsWith('x=1'))
  expect(first).toMatchObject({
    method: 'GET',
    status: 503,
    headers: expect.arrayContaining([['X-Seen', 'Yes']]),
  })
})

test.each([
  ['stallAfter', 'The operation was aborted due to timeout'],
  ['cutAfter', 'terminated'],
])('%s gives exactly so many bytes', async (fault, message) => {
  const restore = world.spoil('evening.m3u', { [fault]: 100 })
  const response = await fetch(world.playlistUrl, { signal: AbortSignal.timeout(400) })
  let received = 0
  const reading = (async () => {
    for await (const chunk of response.body!) received += (chunk as Uint8Array).length
  })()
  await expect(reading).rejects.toThrow(message)
  expect(received).toBe(100)
  restore()
})
