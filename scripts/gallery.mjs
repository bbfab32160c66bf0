// npm run gallery: shows every building block of the screens at phone, tablet and TV size, in all colours and
// languages.
import { createReadStream } from 'node:fs'
import { join, normalize, sep } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages, root, takeTurn } from './setup.mjs'

const art = join(root, 'test/world/art')

function answerArtwork(request, response) {
  const name = new URL(request.url, 'http://gallery').searchParams.get('url') ?? ''
  const path = normalize(join(art, name))
  if (!path.startsWith(art + sep)) return response.writeHead(404).end()
  createReadStream(path)
    .on('error', () => response.writeHead(404).end())
    .pipe(response)
}

/** Serves pictures in place of the device, which would also scale them. */
const artwork = {
  name: 'gallery-artwork',
  configureServer: server => void server.middlewares.use('/artwork', answerArtwork),
  configurePreviewServer: server => void server.middlewares.use('/artwork', answerArtwork),
}

/**
 * Lets the gallery show several states side by side: elements with `data-show="focus press"` look focused and pressed.
 */
const shownStates = {
  postcssPlugin: 'gallery-shown-states',
  Once: css =>
    css.walkRules(/:(focus|active)\b/, rule => {
      rule.selector = rule.selector
        .replace(/:focus(?![-\w])/g, ":is(:focus, [data-show~='focus'])")
        .replace(/:active\b/g, ":is(:active, [data-show~='press'])")
    }),
}

const pages = join(root, 'src/page/gallery')
const settings = {
  root: pages,
  base: './',
  configFile: join(root, 'vite.config.ts'),
  logLevel: 'warn',
  plugins: [artwork],
  css: { postcss: { plugins: [shownStates] } },
  build: { outDir: join(root, 'dist/gallery'), emptyOutDir: true, sourcemap: false },
  cacheDir: join(root, 'node_modules/.vite/gallery'),
}
const anyPort = { host: '127.0.0.1', port: 0 }

/** Builds the gallery and serves it on a free port. */
export async function openGallery() {
  const { build, preview } = await import('vite')
  await build(settings)
  const { httpServer } = await preview({ ...settings, preview: anyPort })
  return { address: addressOf(httpServer), close: () => new Promise(done => httpServer.close(done)) }
}

/** Serves the sources, so that edits are visible immediately. */
async function openWorkshop() {
  const { createServer } = await import('vite')
  const server = await createServer({ ...settings, server: { ...anyPort, fs: { allow: [root] } } })
  await server.listen()
  return addressOf(server.httpServer)
}

const addressOf = server => `http://127.0.0.1:${server.address().port}/`

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const endTurn = await takeTurn()
  await installPackages()
  endTurn()
  console.log(`The gallery is open at ${await openWorkshop()}`)
}
