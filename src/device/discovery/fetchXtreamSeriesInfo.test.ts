/*
 * Checks `fetchXtreamSeriesInfo` against the test world's server: the request it sends, how it
 * decodes episode titles, and what it returns and logs after a failure. Each test starts its own
 * world, and `spoil` replaces the server's answer where a fault is needed.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { startWorld } from '../../../test/world'
import { fetchXtreamSeriesInfo } from './fetchXtreamSeriesInfo'

/**
 * The 401 in the address is only a default series id; the first test replaces it with one from the
 * account's own list.
 */
async function start() {
  const world = await startWorld()
  onTestFinished(() => world.close())
  const { server, user, password } = world.account
  return { world, address: `${server}/series/${user}/${password}/401.mp4` }
}

test('reads the seasons of a series from its account', async () => {
  const { world, address } = await start()
  const list = await (
    await fetch(`${world.account.server}/player_api.php?username=eva&password=faro2024&action=get_series`)
  ).json()
  const info = await fetchXtreamSeriesInfo(address.replace('401', list[0].series_id))
  expect(Object.keys(info!.seasons).length).toBeGreaterThan(0)
  expect(Object.values(info!.seasons)[0]![0]).toMatchObject({ episodeNumber: 1, title: expect.any(String) })
  // The list of series was requested earlier, so the last request is the one for the seasons.
  const request = world.requests.at(-1)!
  expect(request.address).toBe(
    `/player_api.php?username=eva&password=faro2024&action=get_series_info&series_id=${list[0].series_id}`,
  )
  expect(request.headers).toContainEqual(['User-Agent', 'IPTVSmartersPlayer/4.0 (Linux; Android 12; es_ES)'])
})

// Both titles contain the byte 0xf1. In the second, the valid UTF-8 "ñ" of "Año" shows that only
// this one byte is wrong, so it becomes a replacement character and the rest stays UTF-8.
test.each([
  ['in an older encoding', Buffer.from('Ni\u00f1o', 'latin1'), 'Niño'],
  [
    'with one invalid byte',
    Buffer.concat([Buffer.from('Año Ni'), Buffer.of(0xf1), Buffer.from('o')]),
    'Año Ni\ufffdo',
  ],
])('an episode %s keeps its name', async (_, title, expected) => {
  const { world, address } = await start()
  // The answer is put together from bytes, because a string would be encoded as valid UTF-8 and
  // lose the fault.
  const [before, after] = ['{"episodes":{"1":[{"id":1,"title":"', '"}]}}'].map(text => Buffer.from(text))
  const headers = { 'Content-Type': 'application/json; charset=utf-8' }
  world.spoil('get_series_info', { body: Buffer.concat([before!, title, after!]), headers })
  expect((await fetchXtreamSeriesInfo(address))!.seasons['1']![0]!.title).toBe(expected)
})

test('a server that fails returns nothing, and the log doesn’t reveal the account', async () => {
  const { world, address } = await start()
  const log = vi.spyOn(console, 'debug').mockImplementation(() => {})
  // The second fault is JSON without its closing brace that contains the account, which a parser's
  // message could quote.
  const faults = [{ status: 403 }, { body: '{"user":"eva","password":"faro2024"' }, { hangUp: true }]
  for (const fault of faults) {
    // Each fault applies to one request, so it can't affect the next round.
    world.spoil('get_series_info', { ...fault, times: 1 })
    expect(await fetchXtreamSeriesInfo(address)).toBeNull()
  }
  expect(await fetchXtreamSeriesInfo('http://a/movie/eva/faro2024/7.mp4')).toBeNull()
  // Joining also turns logged errors into text, so their messages are searched as well.
  const texts = log.mock.calls.flat().join('\n')
  log.mockRestore()
  expect(texts).toContain('SeriesService HTTP 403')
  expect(texts).not.toContain('faro2024')
})
