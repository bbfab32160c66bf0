// npm run gallery: every building block of the screens, at phone, tablet and TV size, in all colours and languages.
import { createReadStream } from 'node:fs'
import { join, normalize, sep } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages, root } from './setup.mjs'

const art = join(root, 'test/world/art')

/** Stands in for the device, which cuts pictures to size. */
const artwork = {
  name: 'gallery-artwork',
  configureServer(server) {
    server.middlewares.use('/artwork', (request, response) => {
      const name = new URL(request.url, 'http://gallery').searchParams.get('url') ?? ''
      const path = normalize(join(art, name))
      if (!path.startsWith(art + sep)) return response.writeHead(404).end()
      createReadStream(path)
        .on('error', () => response.writeHead(404).end())
        .pipe(response)
    })
  },
}

/** Lets the gallery show focus and press beside each other: `data-show="focus press"` looks like the real thing. */
const shownStates = {
  postcssPlugin: 'gallery-shown-states',
  Once: css =>
    css.walkRules(/:(focus|active)\b/, rule => {
      rule.selector = rule.selector
        .replace(/:focus(?![-\w])/g, ":is(:focus, [data-show~='focus'])")
        .replace(/:active\b/g, ":is(:active, [data-show~='press'])")
    }),
}

/** Serves the gallery on a free port and answers its address and how to end it. */
export async function openGallery() {
  installPackages()
  const { createServer } = await import('vite')
  const server = await createServer({
    root,
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'warn',
    plugins: [artwork],
    css: { postcss: { plugins: [shownStates] } },
    server: { host: '127.0.0.1', port: 0, hmr: false },
    cacheDir: join(root, 'node_modules/.vite/gallery'),
  })
  await server.listen()
  const { port } = server.httpServer.address()
  return { address: `http://127.0.0.1:${port}/src/page/gallery/`, close: () => server.close() }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const { address } = await openGallery()
  console.log(`The gallery is open at ${address}`)
}
