import { execFile } from 'node:child_process'
import { createHash, createPublicKey, verify } from 'node:crypto'
import { promisify } from 'node:util'
import { gunzipSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Fault, type Provider, startWorld, type World } from '.'

const run = promisify(execFile)
/** The first request for a stream waits until ffmpeg has created its clip. */
const clipTimeout = 240_000

let world: World
beforeAll(async () => {
  world = await startWorld({ large: { channels: 300, films: 500, shows: 50 } })
})
afterAll(() => world.close())

function apiUrl({ account: { server, user, password } }: Provider, query: Record<string, string>) {
  return `${server}/player_api.php?${new URLSearchParams({ username: user, password, ...query })}`
}

async function records(provider: Provider, action: string): Promise<Record<string, unknown>[]> {
  return JSON.parse(await (await fetch(apiUrl(provider, { action }))).text())
}

function streamUrl({ account: { server, user, password } }: Provider, kind: string, file: string) {
  return [server, kind, encodeURIComponent(user), encodeURIComponent(password), file].join('/')
}

async function statusOf(url: string, headers: Record<string, string> = {}) {
  const answer = await fetch(url, { headers })
  await answer.body?.cancel()
  return answer.status
}

/** Types and languages of the tracks, as seen by a player. */
async function tracks(url: string): Promise<string[]> {
  const { stdout } = await run('ffprobe', [
    ...['-v', 'error', '-show_entries', 'stream=codec_type:stream_tags=language', '-of', 'csv=p=0', url],
  ])
  return [...new Set(stdout.trim().split('\n'))]
}

test(
  'a list contains channels, films and episodes with working addresses',
  async () => {
    const lines = (await (await fetch(world.playlistUrl)).text()).split('\n')
    expect(lines[0]).toBe('#EXTM3U')
    const address = (name: string) => lines[lines.findIndex(line => line.endsWith(`,${name}`)) + 1]!
    expect(lines.find(line => line.endsWith(',Nimbo 24H'))).toContain('group-title="ES | Noticias"')
    for (const name of ['Nimbo 24H', 'ES - La luz de Ártica (2024)', 'ES - Puerto Ceniza (2023) S01 E01']) {
      const response = await fetch(address(name))
      expect([name, response.status]).toEqual([name, 200])
      await response.body?.cancel()
    }
  },
  clipTimeout,
)

test(
  'an account only admits its owner, and lists what its streams play',
  async () => {
    const login = await (await fetch(apiUrl(world, {}))).json()
    expect(login.user_info).toMatchObject({ auth: 1, status: 'Active' })
    const refused = await fetch(apiUrl({ ...world, account: { ...world.account, password: 'x' } }, {}))
    expect(await refused.json()).toEqual({ user_info: { auth: 0 } })

    const [film] = await records(world, 'get_vod_streams')
    const [show] = await records(world, 'get_series')
    expect((await fetch(film!.stream_icon as string)).headers.get('content-type')).toBe('image/jpeg')
    const info = await (
      await fetch(apiUrl(world, { action: 'get_series_info', series_id: String(show!.series_id) }))
    ).json()
    const [episode] = info.episodes['1']
    const languages = ['video', 'audio,spa', 'audio,eng', 'subtitle,spa', 'subtitle,eng']
    const filmFile = `${film!.stream_id}.${film!.container_extension}`
    const episodeFile = `${episode.id}.${episode.container_extension}`
    expect(await tracks(streamUrl(world, 'movie', filmFile))).toEqual(
      expect.arrayContaining(languages.slice(1)),
    )
    expect(await tracks(streamUrl(world, 'series', episodeFile))).toEqual(
      expect.arrayContaining(languages.slice(1)),
    )
  },
  clipTimeout,
)

test(
  'films can be requested in ranges',
  async () => {
    const url = streamUrl(world, 'movie', '2001.mp4')
    const whole = new Uint8Array(await (await fetch(url)).arrayBuffer())
    const part = await fetch(url, { headers: { Range: 'bytes=1000-1999' } })
    expect([part.status, part.headers.get('content-range')]).toEqual([206, `bytes 1000-1999/${whole.length}`])
    expect(new Uint8Array(await part.arrayBuffer())).toEqual(whole.slice(1000, 2000))
    expect((await fetch(url, { headers: { Range: `bytes=${whole.length}-` } })).status).toBe(416)
  },
  clipTimeout,
)

test.each(['ts', 'm3u8'])(
  'a channel plays as .%s',
  async extension => {
    const found = await tracks(streamUrl(world, 'live', `1001.${extension}`))
    expect(found.map(track => track.split(',')[0])).toEqual(expect.arrayContaining(['video', 'audio']))
  },
  clipTimeout,
)

test(
  'a rude provider refuses a second stream while the first is open, and sends HLS without lengths',
  async () => {
    const first = await fetch(streamUrl(world.rude, 'movie', '2901.mp4'))
    expect(await statusOf(streamUrl(world.rude, 'live', '1001.ts'))).toBe(403)
    await first.body!.cancel()
    await expect.poll(() => statusOf(streamUrl(world.rude, 'live', '1001.ts'))).toBe(200)

    const list = await fetch(streamUrl(world.rude, 'live', '1001'))
    expect(list.url).toMatch(/1001\.m3u8$/)
    expect(['content-length', 'transfer-encoding'].map(name => list.headers.get(name))).toEqual([null, null])
    const segment = await fetch((await list.text()).trim().split('\n').at(-1)!)
    expect((await segment.arrayBuffer()).byteLength % 188).toBe(0)
  },
  clipTimeout,
)

test(
  'odd films have the oddities that they are named after',
  async () => {
    const [indexAtEnd, noRanges, turned] = [1, 2, 3].map(n => streamUrl(world.rude, 'movie', `290${n}.mp4`))
    const start = await fetch(indexAtEnd!, { headers: { Range: 'bytes=0-99999' } })
    expect(Buffer.from(await start.arrayBuffer()).includes('moov')).toBe(false)
    await expect.poll(() => statusOf(noRanges!, { Range: 'bytes=5-9' })).toBe(200)
    const sideData = ['-v', 'error', '-show_entries', 'stream_side_data=rotation', '-of', 'csv=p=0']
    const turnedBy = async () => (await run('ffprobe', [...sideData, turned!])).stdout.trim()
    await expect.poll(turnedBy).toMatch(/90/)
  },
  clipTimeout,
)

test('the guide includes the current time, both plain and compressed', async () => {
  const guide = async ({ account: { server, user, password } }: Provider) => {
    const response = await fetch(`${server}/xmltv.php?${new URLSearchParams({ username: user, password })}`)
    return Buffer.from(await response.arrayBuffer())
  }
  const now = new Date(Date.now() + 3600_000).toISOString().slice(0, 19).replace(/\D/g, '')
  const onAir = (text: string) =>
    [...text.matchAll(/start="(\d+) \+0100" stop="(\d+) \+0100" channel="([^"]+)"/g)]
      .filter(([, start, stop]) => start! <= now && now < stop!)
      .map(([, , , channel]) => channel)
  expect(onAir((await guide(world)).toString())).toContain('Nimbo24H.es')
  expect(onAir(gunzipSync(await guide(world.large)).toString())).toHaveLength(300)
})

test('a large catalog has the requested size and is the same each time', async () => {
  const films = await records(world.large, 'get_vod_streams')
  expect(films).toHaveLength(500)
  expect(new Set(films.map(film => film.name)).size).toBeGreaterThan(490)
  expect(await records(world.large, 'get_vod_streams')).toEqual(films)
})

test('the metadata service knows the titles of the provider, in both languages', async () => {
  const { apiBase, imageBase, key } = world.metadata
  const search = async (kind: string, title: string, language: string) => {
    const query = new URLSearchParams({ api_key: key, query: title, language })
    return (await (await fetch(`${apiBase}/search/${kind}?${query}`)).json()).results[0]
  }
  for (const film of await records(world, 'get_vod_streams')) {
    if (film.is_adult) continue
    const found = await search('movie', String(film.title), 'es-ES')
    expect(found).toMatchObject({ title: film.title, release_date: film.release_date })
    expect((await fetch(`${imageBase}/t/p/w500${found.poster_path}`)).status).toBe(200)
  }
  expect(await search('tv', 'Puerto Ceniza', 'en-US')).toMatchObject({ name: 'Port Ash' })
})

test('the account picker signs in the chosen person, once for each choice', async () => {
  const { issuer, client } = world.identity
  const verifier = 'v'.repeat(43)
  const redirect_uri = 'http://127.0.0.1:1/back?x=1'
  const code_challenge = createHash('sha256').update(verifier).digest('base64url')
  const query = new URLSearchParams({ client_id: client, redirect_uri, state: 's', code_challenge })
  const page = await (await fetch(`${issuer}/authorize?${query}`)).text()
  const chosen = new URL(page.match(/href="([^"]+)">Hugo/)![1]!.replaceAll('&amp;', '&')).searchParams
  expect([chosen.get('x'), chosen.get('state')]).toEqual(['1', 's'])

  const code = chosen.get('code')!
  const exchange = async () => {
    const body = new URLSearchParams({ code, client_id: client, redirect_uri, code_verifier: verifier })
    return (await fetch(`${issuer}/token`, { method: 'POST', body })).json()
  }
  const { id_token } = await exchange()
  const [header, claims, signature] = id_token.split('.')
  const { keys } = await (await fetch(`${issuer}/keys`)).json()
  const key = createPublicKey({ key: keys[0], format: 'jwk' })
  const signedText = Buffer.from(`${header}.${claims}`)
  expect(verify('sha256', signedText, key, Buffer.from(signature, 'base64url'))).toBe(true)
  expect(JSON.parse(Buffer.from(claims, 'base64url').toString())).toMatchObject({
    iss: issuer,
    aud: client,
    email: 'hugo@example.com',
  })
  expect(await exchange()).toEqual({ error: 'invalid_grant' })
})

test('messy records include every channel of the sound ones', async () => {
  const messy = await records(world.messy, 'get_live_streams')
  const ids = new Set(messy.map(record => String(record?.stream_id)))
  for (const channel of await records(world, 'get_live_streams'))
    expect(ids).toContain(String(channel.stream_id))
})

test('the log has headers as they were sent, and a fault occurs as often as requested', async () => {
  const address = `${world.playlistUrl}?once`
  world.spoil('?once', { status: 503, times: 1 })
  expect((await fetch(address, { headers: { 'X-Seen': 'Yes' } })).status).toBe(503)
  expect((await fetch(address)).status).toBe(200)
  expect(world.requests.find(request => request.address.endsWith('?once'))).toMatchObject({
    method: 'GET',
    status: 503,
    headers: expect.arrayContaining([['X-Seen', 'Yes']]),
  })
})

test('a channel can break off and be refused for a while, or send empty packets', async () => {
  const address = streamUrl(world, 'live', '1001.ts')
  world.spoil('1001.ts', { cutAfter: 1880, times: 1, thenRefusedMs: 500 })
  await expect((await fetch(address)).arrayBuffer()).rejects.toThrow()
  expect(await statusOf(address)).toBe(403)
  await expect.poll(() => statusOf(address)).toBe(200)

  const restore = world.spoil('1001.ts', { emptyAfter: 188 })
  const { body } = await fetch(address)
  const packets: Buffer[] = []
  for await (const piece of body!) {
    packets.push(Buffer.from(piece))
    if (packets.length > 3) break
  }
  restore()
  const pids = Buffer.concat(packets)
  expect([pids.readUInt16BE(188 + 1) & 0x1fff, pids.readUInt16BE(188 * 9 + 1) & 0x1fff]).toEqual([8191, 8191])
})

test.each<[Fault, string, number]>([
  [{ stallAfter: 100 }, 'aborted due to timeout', 100],
  [{ cutAfter: 100 }, 'terminated', 100],
  [{ cutAfter: 0 }, 'terminated', 0],
])('%j', async (fault, message, expected) => {
  const restore = world.spoil('evening.m3u', fault)
  const response = await fetch(world.playlistUrl, { signal: AbortSignal.timeout(450) })
  let received = 0
  const reading = (async () => {
    for await (const chunk of response.body!) received += (chunk as Uint8Array).length
  })()
  await expect(reading).rejects.toThrow(message)
  expect(received).toBe(expected)
  restore()
})

test(
  'each request for a list with fleeting addresses returns new ones, and the old ones are refused',
  async () => {
    const firstAddress = async () => /^http.*live.*$/m.exec(await (await fetch(world.fleetingUrl)).text())![0]
    const [old, current] = [await firstAddress(), await firstAddress()]
    expect([await statusOf(old), await statusOf(current)]).toEqual([403, 200])
  },
  clipTimeout,
)
