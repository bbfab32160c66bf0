import { afterEach, expect, test } from 'vitest'
import { routeStack } from '../routes/routes'
import { snackBars } from '../routes/snackBar'
import { openExternalLink } from './openExternalLink'

afterEach(() => {
  snackBars.queue = []
})

/** Returns the opened addresses and the messages shown. */
async function follow(url: string, { confirm = false, opens = async () => true } = {}) {
  const opened: string[] = []
  const openExternal = (address: string) => {
    opened.push(address)
    return opens()
  }
  const platform = { openExternal, readClipboard: async () => '', writeClipboard: async () => true }
  const followed = openExternalLink({ device: { platform } }, url, 'Max', { confirm })
  if (confirm) routeStack.closeAll()
  await followed
  return { opened, told: snackBars.queue.map(({ text }) => text) }
}

const opening = 'Abriendo Max en el navegador…'

test('opens a link in the browser and tells the user', async () => {
  const url = 'https://max.test/a?b=1'
  expect(await follow(url)).toEqual({ opened: [url], told: [opening] })
})

test.each([
  ['doesn’t open', async () => false],
  ['fails', async () => Promise.reject(new Error('gone'))],
])('reports a browser that %s', async (_what, opens) => {
  expect((await follow('https://max.test', { opens })).told).toEqual([opening, 'No se pudo abrir el enlace'])
})

test.each([['max'], [''], ['javascript:alert(1)'], ['file:///etc/passwd'], ['http://']])(
  '"%s" opens nothing',
  async url => expect(await follow(url)).toEqual({ opened: [], told: ['URL no válida'] }),
)

test('opens nothing if the question is dismissed', async () => {
  expect(await follow('https://max.test', { confirm: true })).toEqual({ opened: [], told: [] })
})
