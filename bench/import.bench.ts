/*
 * Compares complete imports with minimal ones of the same lists. `run` starts a program for each,
 * waits for it to exit and reads its figures from its output, while this process only serves the
 * lists. Floor and import run one after the other, so they don't compete for the processor or the
 * server.
 */
import { execFile } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { startWorld, type World } from '../test/world'
import type { ImportFigures } from './importProcess'
import type { Measurement } from './measurement'

/** Serves the lists from this process. Every import, and the minimal one it is compared with, has its own process. */
let world: Promise<World> | undefined
const openWorld = () => (world ??= startWorld())

async function run(name: 'importProcess' | 'importFloor', ...args: string[]) {
  const program = fileURLToPath(new URL(`./${name}.js`, import.meta.url))
  // Rejects if the program fails or prints more than 64 MiB, so a broken import never yields a
  // figure.
  const { stdout } = await promisify(execFile)(process.execPath, [program, ...args], { maxBuffer: 2 ** 26 })
  // The last line contains the figures; the others are log messages.
  return JSON.parse(stdout.trim().split('\n').at(-1)!)
}

function describe({ items, titlesMs, peakMegabytes, slowestPageMs, slowestSearchMs }: ImportFigures) {
  const reads = `meanwhile page ${slowestPageMs.toFixed(0)} ms, search ${slowestSearchMs.toFixed(0)} ms`
  return `${items} items, titles ${titlesMs.toFixed(0)} ms later, peak ${peakMegabytes.toFixed(0)} MB, ${reads}`
}

/**
 * `pausesMs` is taken off the import only, since the floor doesn't pause: 33,000 ms measured on a
 * TV are reported as 20,000.
 */
async function measureAccount(kind: 'phone' | 'tv', pausesMs = 0) {
  const { server, user, password } = (await openWorld()).large.account
  // Encodes the login, so that a character such as "&" in a password can't split the address.
  const login = new URLSearchParams({ username: user, password })
  const lists = ['get_live_streams', 'get_series', 'get_vod_streams']
  const floor = await run(
    'importFloor',
    ...lists.map(list => `${server}/player_api.php?${login}&action=${list}`),
  )
  const figures: ImportFigures = await run('importProcess', kind, server, user, password)
  return { ms: figures.ms - pausesMs, floorMs: floor.ms, note: describe(figures) }
}

export const measurements: Measurement[] = [
  {
    name: 'import: account (goal: 1.3 ×, 1000 MB)',
    measure: () => measureAccount('phone'),
  },
  {
    name: 'import: account on a TV (goal: 1.4 ×, 300 MB)',
    // Subtracts 13 s, because imports on a TV pause between requests to spare the server.
    measure: () => measureAccount('tv', 13_000),
  },
  {
    name: 'import: playlist (goal: 1.5 ×, 1000 MB)',
    async measure() {
      const { playlistUrl } = (await openWorld()).large
      // `importFloor` treats an address as a playlist only if it ends with ".m3u"; otherwise it
      // would try to parse it as JSON.
      const floor = await run('importFloor', playlistUrl)
      const figures: ImportFigures = await run('importProcess', 'm3u', playlistUrl)
      return { ms: figures.ms, floorMs: floor.ms, note: describe(figures) }
    },
  },
]
