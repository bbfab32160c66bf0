// npm run dev, with the options of npm start: the page comes from its sources, and what is edited shows at once.
import { EventEmitter } from 'node:events'
import { runPlayer } from './runPlayer.mjs'
import { root } from './setup.mjs'

/** The page stays behind the device's own door, as the built one does. */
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
