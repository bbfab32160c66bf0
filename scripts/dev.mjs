// npm run dev, with the options of npm start: serves the page from its sources, so that edits are visible immediately.
import { EventEmitter } from 'node:events'
import { runPlayer } from './runPlayer.mjs'
import { root } from './setup.mjs'

/** Creates a Vite server without a port of its own: the device's server passes requests on to it. */
async function openWorkshop() {
  const news = new EventEmitter()
  const { createServer } = await import('vite')
  const vite = await createServer({
    root,
    logLevel: 'warn',
    server: { middlewareMode: true, ws: { server: news, path: '/news' } },
  })
  return {
    answer: vite.middlewares,
    upgrades: { '/news': (...request) => news.emit('upgrade', ...request) },
    close: () => vite.close(),
  }
}

await runPlayer('npm run dev', ['device'], openWorkshop)
