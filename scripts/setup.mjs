// Brings what the player needs onto a fresh machine. Only Node's own modules here: nothing else may be installed yet.
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  accessSync,
  constants,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:net'
import { homedir, tmpdir, userInfo } from 'node:os'
import { delimiter, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const emulator = '/usr/lib/google-cloud-sdk/platform/cloud-firestore-emulator/cloud_firestore_emulator'
/** Comes with the Google Cloud CLI alone; undefined without it. */
export const firestoreEmulator = isThere(emulator) ? emulator : undefined

/** Debian's packages, each with a sign that it is there. */
const systemPackages = {
  libmpv2: () => hasLibrary('libmpv.so.2'),
  libturbojpeg0: () => hasLibrary('libturbojpeg.so.0'),
  chromium: () => ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'].some(onPath),
  ffmpeg: () => onPath('ffmpeg'),
}

/**
 * Players that start side by side install and build one after the other. The answer ends the turn; so does the end of
 * the process, because the turn is a socket without a file.
 */
export async function takeTurn(work = 'setup') {
  const name = `\0telvane-${work}-${createHash('sha1').update(root).digest('hex')}`
  const claim = () =>
    new Promise(resolve => {
      const socket = createServer()
      socket.once('error', error => resolve(error.code === 'EADDRINUSE' ? undefined : () => {}))
      socket.listen(name, () => resolve(() => socket.close()))
    })
  while (true) {
    const endTurn = await claim()
    if (endTurn) return endTurn
    await sleep(100)
  }
}

/** Installs the npm packages of the lock file unless exactly those are installed. */
export function installPackages() {
  if (arePackagesInstalled()) return
  console.log('Installing packages, this takes a minute …')
  const done = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
  })
  if (done.status !== 0)
    fail('The packages could not be installed. Is there a connection to the npm registry?')
}

/**
 * Packages of `FOLDER/package.json` that few people need, in a folder of the user's cache that all checkouts share.
 * Answers that folder.
 */
export function installOptionalPackages(folder, names) {
  const { dependencies, devDependencies } = JSON.parse(
    readFileSync(join(root, folder, 'package.json'), 'utf8'),
  )
  const wanted = names.map(name => `${name}@${{ ...dependencies, ...devDependencies }[name]}`)
  const cache = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'telvane-quor')
  const installed = join(cache, wanted.join('+'))
  if (isThere(installed)) return installed
  console.log(`Installing ${wanted.join(', ')}, this takes a minute …`)
  mkdirSync(cache, { recursive: true })
  // Under its name it is complete, whoever installs it at the same time or is cut off.
  const unfinished = mkdtempSync(join(cache, 'unfinished-'))
  writeFileSync(join(unfinished, 'package.json'), '{ "private": true }')
  const options = ['--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error']
  const done = spawnSync('npm', ['install', ...options, ...wanted], { cwd: unfinished, stdio: 'inherit' })
  try {
    if (done.status === 0) renameSync(unfinished, installed)
  } catch {
    // Somebody else was faster.
  }
  rmSync(unfinished, { recursive: true, force: true })
  if (!isThere(installed))
    fail(`${names.join(', ')} could not be installed. Is there a connection to the npm registry?`)
  return installed
}

/** npm leaves its own list behind when an installation is complete. */
function arePackagesInstalled() {
  const packagesOf = file => JSON.parse(readFileSync(join(root, file), 'utf8')).packages
  try {
    const installed = packagesOf('node_modules/.package-lock.json')
    return Object.entries(packagesOf('package-lock.json')).every(
      ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
    )
  } catch {
    return false
  }
}

/** Installs missing system packages where that is allowed, else says which command does it. */
export function installSystemPackages(names) {
  const missing = names.filter(name => !systemPackages[name]())
  if (missing.length === 0) return
  const command = `apt-get install -y --no-install-recommends ${missing.join(' ')}`
  if (process.getuid?.() !== 0 || !onPath('apt-get'))
    fail(`Something is missing. Install it with:  sudo ${command}`)
  console.log(`Installing ${missing.join(', ')} …`)
  const options = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  }
  // An old list of packages asks for versions that are gone, so it is renewed first.
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', command.split(' ').slice(1), options)
  const still = missing.filter(name => !systemPackages[name]())
  if (still.length > 0) fail(`${still.join(', ')} could not be installed. Try:  sudo ${command}`)
}

/**
 * For this process and those it starts: whatever they leave behind, also when they fail, goes at the end. Test streams
 * stay, because making them takes as long as many tests.
 */
export function takeTemporaryFolder() {
  process.env.TELVANE_STREAMS ??= join(tmpdir(), `telvane-streams-${userInfo().uid}`)
  const folder = mkdtempSync(join(tmpdir(), 'telvane-'))
  process.env.TMPDIR = folder
  process.once('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
}

function hasLibrary(file) {
  const folders = [
    '/usr/lib/x86_64-linux-gnu',
    '/usr/lib/aarch64-linux-gnu',
    '/usr/lib64',
    '/usr/lib',
    '/usr/local/lib',
  ]
  if (folders.some(folder => isThere(join(folder, file)))) return true
  try {
    return execFileSync('/sbin/ldconfig', ['-p'], { encoding: 'utf8' }).includes(file)
  } catch {
    return false
  }
}

function onPath(program) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .some(folder => isThere(join(folder, program), constants.X_OK))
}

function isThere(file, mode = constants.F_OK) {
  try {
    accessSync(file, mode)
    return true
  } catch {
    return false
  }
}

function fail(message) {
  console.error(message)
  process.exit(1)
}
