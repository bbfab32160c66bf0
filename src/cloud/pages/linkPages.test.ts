/*
 * Checks the pages by calling their functions directly, without an HTTP server, against the cloud
 * from `startCloud` and a clock that the tests advance. `openBrowser` plays the browser: it builds
 * requests, follows redirects and can reload. The other side, such as the TV that waits for a list
 * or the player that confirms a code, acts through documents of the same cloud. So a test
 * typically sends a form and then reads the documents to see what arrived.
 */
import { expect, test } from 'vitest'
import { startCloud } from '../cloud.fixture'
import { pagesOf } from '.'
import type { Page } from './server'

/** A service, and a browser that opens its pages and submits their forms. */
function openBrowser(clientAddress = '10.0.0.7') {
  const { cloud, clock } = startCloud()
  const pages = pagesOf(cloud)
  /** Repeats the last request. */
  let reload: () => Promise<Page>
  // Follows a redirect as a browser does: the query of the new address becomes the fields, and the
  // request is no longer a form. The client address stays the same.
  const ask = async (path: string, fields: Record<string, string>, isForm: boolean, from = clientAddress) => {
    // Set anew for each request, so after a redirect `reload` repeats the request for the new
    // address and not the form that led to it.
    reload = () =>
      pages[path]!({ fields: new URLSearchParams(fields), isForm, language: 'es', clientAddress: from })
    const page = await reload()
    if (!page.redirect) return page
    // The pages redirect to addresses without a host, such as "/tv?page=…", which `URL` can't
    // parse without a base.
    const { pathname, searchParams } = new URL(page.redirect, 'http://cloud.test')
    return ask(pathname, Object.fromEntries(searchParams), false, from)
  }
  return {
    // The extra function looks up `reload` when it is called. The variable itself is still unset
    // when this object is made.
    reload: () => reload(),
    cloud,
    clock,
    tv: cloud.documentsFor({ uid: 'eva', address: '10.0.0.1' }),
    open: (path: string, fields = {}) => ask(path, fields, false),
    send: (path: string, fields: Record<string, string>, from?: string) => ask(path, fields, true, from),
  }
}

const path = 'pairing_sessions/ABC234'
const waiting = [{ path, set: { status: 'waiting', uid: 'eva' } }]
/**
 * The spaces around the name and the address must be gone when the list arrives.
 */
const m3u = { code: 'ABC234', type: 'm3u', name: ' Casa ', m3uUrl: ' http://tv.example/a.m3u ' }
/**
 * The code is typed in lower case with the dot that the page shows, and must still lead to ABC234.
 * The password would end an HTML attribute if it weren't escaped.
 */
const xtream = { code: 'abc·234', type: 'xtream', server: 'tv.example', user: 'eva', password: '"><b>' }

test.each([
  [m3u, { providerType: 'm3u', providerName: 'Casa', m3uUrl: 'http://tv.example/a.m3u' }],
  [xtream, { providerType: 'xtream', baseUrl: 'tv.example', username: 'eva', password: '"><b>' }],
])('the list %o goes to the TV with the code, once', async (typed, arrived) => {
  const { tv, open, send } = openBrowser()
  await tv.write(waiting)
  expect((await open('/vincular', { code: 'abc234' })).html).toContain('ABC·234')
  // Blanks one needed field of either kind: the address for M3U, the user for Xtream. A single
  // space counts as missing, because fields are trimmed. The page answers before it updates the
  // session, so the same code still works below.
  const incomplete = await send('/vincular', { ...typed, m3uUrl: ' ', user: '' })
  expect([incomplete.status, incomplete.html.includes('Falta: ')]).toEqual([400, true])
  // Unescaped, the password would close the `value` attribute early, and the attribute's own
  // closing quote would follow the bold tag. The page's own bold tag is followed by the code, so
  // it doesn't match.
  expect(incomplete.html).not.toContain('<b>"')

  expect((await send('/vincular', typed)).html).toContain('Lista enviada')
  expect(await tv.read(path)).toMatchObject({ status: 'completed', uid: 'eva', ...arrived })
  // The session is completed by now, so another list is refused and the first one stays in place.
  expect((await send('/vincular', { ...typed, m3uUrl: 'http://other' })).status).toBe(409)
  expect(await tv.read(path)).toMatchObject(arrived)
})

test('a form that is sent again after a lost response is confirmed', async () => {
  const { tv, open, send } = openBrowser()
  await tv.write(waiting)
  // Takes the token from the hidden field, as the browser would send it. Without a token in the
  // request, the page makes a new one each time, and a repeat couldn't be recognised.
  const [, form = ''] = /name="form" value="([\w-]+)"/.exec(
    (await open('/vincular', { code: 'ABC234' })).html,
  )!
  await send('/vincular', { ...m3u, form })
  // With the session gone, the document can no longer show that the list was sent. The
  // confirmation below has to come from the form's token.
  await tv.write([{ path, delete: true }])
  // The phone may have switched to another network.
  expect((await send('/vincular', { ...m3u, form }, '10.0.0.8')).html).toContain('Lista enviada')
  // Token and list must both match the earlier sending: the same token with another address is
  // refused, and so is the same list without the token.
  expect((await send('/vincular', { ...m3u, form, m3uUrl: 'http://other' })).status).toBe(404)
  expect((await send('/vincular', m3u)).status).toBe(404)
})

test('a list that the TV refused, or that came too late, can be corrected and sent with another code', async () => {
  const { tv, send } = openBrowser()
  await tv.write([...waiting, { path: 'pairing_sessions/DEF567', set: { status: 'waiting' } }])
  // The first sending succeeds, which leaves the status undefined, and the second finds the code
  // used. Both answers must contain the form with the typed list.
  for (const status of [undefined, 409]) {
    const { html, ...page } = await send('/vincular', xtream)
    expect(page.status).toBe(status)
    expect(html).toContain('value="&#34;&#62;&#60;b&#62;"')
    // The old code isn't sent along with the new one.
    expect(html.match(/name="code"[^>]*/g)!.join()).not.toContain('value')
  }
  await send('/vincular', { ...xtream, code: 'DEF567', user: 'ana' })
  expect(await tv.read('pairing_sessions/DEF567')).toMatchObject({ username: 'ana' })
})

test('reports an invalid code before a list is typed, and limits guesses', async () => {
  const { tv, clock, open, send } = openBrowser()
  await tv.write(waiting)
  expect((await open('/vincular')).html).toContain('Código que muestra tu TV')
  // Without a `type` field the page just looks the code up, so a wrong code is reported before the
  // user types a list.
  expect((await send('/vincular', { code: 'ABC235' })).status).toBe(404)
  // Ten minutes later the session has expired. Opening the page reads the session and sending a
  // list updates it, and both ways must report the expiry.
  clock.advance(600_000)
  expect((await open('/vincular', { code: 'ABC234' })).status).toBe(410)
  expect((await send('/vincular', m3u)).status).toBe(410)

  await tv.write(waiting)
  // Tries 30 wrong codes, from AAAA22 to AAAA51. After that even the right code is refused for
  // this address, while another address can still use it.
  for (let guess = 0; guess < 30; guess++) await send('/vincular', { code: `AAAA${guess + 22}` })
  expect((await send('/vincular', m3u)).status).toBe(429)
  expect((await send('/vincular', m3u, '10.0.0.8')).html).toContain('Lista enviada')
})

/**
 * Finds the `page` value in the address that the television's page reloads. It consists of the
 * code, a dot and a secret. If the page shows no code, there is no match and the test fails here.
 */
const pageOf = (html: string) => /\/tv\?page=([\w.-]+)/.exec(html)![1]!

test('a television’s page shows a code until a player confirms it, then accepts lists for that account', async () => {
  const { cloud, clock, open, send, reload } = openBrowser()
  const phone = cloud.documentsFor({ uid: 'hugo', address: '10.0.0.2' })
  const page = pageOf((await open('/tv')).html)
  const code = page.split('.')[0]!

  // Opening the page with its own value must keep the code; otherwise every automatic reload would
  // replace the code while the user is typing it.
  expect(pageOf((await open('/tv', { page })).html)).toBe(page)
  // Not awaited, because the answer is held back until something changes or 20 seconds pass.
  // Advancing the clock by 20,000 ms ends the wait, and the answer then asks again by itself.
  const quiet = open('/tv/news', { page })
  clock.advance(20_000)
  expect((await quiet).html).toContain('http-equiv="refresh"')
  // This request is already waiting when the player confirms the code, so the answer shows the
  // link without the clock moving.
  const news = open('/tv/news', { page })
  await phone.update(`link_codes/${code}`, { status: 'linked' })
  expect((await news).html).toContain('TV vinculada')
  expect((await open('/tv', { page })).html).toContain('TV vinculada')
  // The code on the screen isn't enough to open the page: the secret is missing.
  expect((await open('/tv', { page: `${code}.x` })).html).toContain('Vincula esta TV')
  // The wrong secret must add nothing, which shows below, where the account has a single list.
  await send('/tv', { ...m3u, page: `${code}.x` })

  expect((await send('/tv', { ...xtream, page, password: '' })).status).toBe(400)
  // If the response is lost, the browser may send the form again.
  for (let time = 0; time < 2; time++)
    expect((await send('/tv', { ...xtream, page })).html).toContain('Lista guardada')
  // One list is expected although the form was sent twice, because its id is derived from the page
  // and the typed list. The attempts with a wrong secret and with an empty password left nothing
  // either.
  const lists = await phone.findWithNull('users/hugo/providers', 'localId')
  expect(lists.map(({ fields }) => fields)).toEqual([
    {
      localId: null,
      type: 'xtream',
      xtreamBaseUrl: 'tv.example',
      xtreamUser: 'eva',
      xtreamPassword: '"><b>',
    },
  ])
  // Reloading the page after the player has imported the list doesn't add it again.
  await phone.write(lists.map(({ id }) => ({ path: `users/hugo/providers/${id}`, delete: true })))
  // Repeats the request that followed the redirect, which isn't a form, so the deleted list stays
  // deleted.
  expect((await reload()).html).toContain('Lista guardada')
  expect(await phone.findWithNull('users/hugo/providers', 'localId')).toEqual([])
  clock.advance(600_000)
  expect((await open('/tv', { page })).html).toContain('Vincula esta TV')
})

test('a television whose network has requested too many codes retries automatically', async () => {
  const { clock, open } = openBrowser()
  // Each opening without a `page` value starts a code, so these 30 use up what one address may
  // request. The refused page reloads "/tv" after 60 seconds, and works again once ten minutes
  // have passed.
  for (let television = 0; television < 30; television++) await open('/tv')
  const refused = await open('/tv')
  expect(refused).toMatchObject({ status: 429, html: expect.stringContaining('content="60;url=/tv"') })
  clock.advance(600_000)
  expect((await open('/tv')).status).toBeUndefined()
})

test('a television whose code has expired gets a new one automatically', async () => {
  const { clock, open } = openBrowser()
  const first = pageOf((await open('/tv')).html)
  clock.advance(600_000)
  // The old value no longer finds a link, so the page starts another code under the same address.
  expect(pageOf((await open('/tv', { page: first })).html)).not.toBe(first)
})
