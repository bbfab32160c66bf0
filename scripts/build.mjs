// Builds what is out of date: the device's processes with rolldown, the page with vite.
// A build remembers a fingerprint of its inputs, so an unchanged tree costs a few milliseconds.
import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Each becomes dist/device/NAME.js; a process or thread finds the others beside itself. */
const deviceEntries = {
  main: 'src/device/main.ts',
  database: 'src/device/data/database.ts',
  artwork: 'src/device/platform/artworkProcess.ts',
  player: 'src/device/player/player.ts',
  downloads: 'src/device/downloads/thread.ts',
  streams: 'src/device/streams/thread.ts',
  guide: 'src/device/sources/guide/thread.ts',
  import: 'src/device/sources/importThread.ts',
  cloud: 'src/device/account/cloudThread.ts',
}

const parts = {
  device: { inputs: ['src/core', 'src/device', 'src/cloud'], build: buildDevice },
  cloud: { inputs: ['src/core', 'src/cloud'], build: buildCloud },
  firebase: { inputs: ['src/core', 'src/cloud', 'firebase/functions'], build: buildFirebase },
  page: { inputs: ['src/core', 'src/device', 'src/page', 'index.html', 'vite.config.ts'], build: buildPage },
}

/** Names, sizes and times of all inputs: enough to notice an edit, cheap enough for every start. */
function fingerprint(inputs) {
  const hash = createHash('sha1')
  const visit = path => {
    const stats = statSync(path, { throwIfNoEntry: false })
    if (!stats) return
    if (stats.isDirectory()) for (const name of readdirSync(path).sort()) visit(join(path, name))
    else hash.update(`${path}:${stats.size}:${stats.mtimeMs}\n`)
  }
  for (const input of [...inputs, 'package-lock.json', 'scripts/build.mjs']) visit(join(root, input))
  return hash.digest('hex')
}

/** Bundles our own files; packages stay in node_modules. */
export async function bundleForNode(input, dir, external = /^[^./]/) {
  const { rolldown } = await import('rolldown')
  const bundle = await rolldown({ cwd: root, input, platform: 'node', external, logLevel: 'warn' })
  await bundle.write({
    dir: join(root, dir),
    format: 'esm',
    sourcemap: true,
    cleanDir: true,
    chunkFileNames: 'shared/[name]-[hash].js',
  })
}

function buildDevice() {
  return bundleForNode(deviceEntries, 'dist/device')
}

/** The service for several devices; the one inside a device is a thread of it. */
function buildCloud() {
  return bundleForNode({ main: 'src/cloud/main.ts' }, 'dist/cloud')
}

/** The same service as functions of a Firebase project, which has only the service's own packages. */
function buildFirebase() {
  return bundleForNode({ main: 'firebase/functions/main.js' }, 'firebase/functions/lib', /^(node:|firebase-)/)
}

async function buildPage() {
  const { build } = await import('vite')
  await build({ root, configFile: join(root, 'vite.config.ts'), logLevel: 'warn' })
}

const usual = Object.keys(parts).filter(name => name !== 'firebase')

export async function buildIfNeeded(only = usual) {
  await Promise.all(
    only.map(async name => {
      const { inputs, build } = parts[name]
      const stamp = join(root, 'dist', `${name}.stamp`)
      const now = fingerprint(inputs)
      try {
        if (readFileSync(stamp, 'utf8') === now) return
      } catch {
        // Never built.
      }
      // A build that is cut off leaves nothing that looks finished.
      rmSync(stamp, { force: true })
      await build()
      mkdirSync(join(root, 'dist'), { recursive: true })
      writeFileSync(stamp, now)
    }),
  )
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const named = process.argv.slice(2)
  await buildIfNeeded(named.length ? named : undefined)
}
