// Installs what the player needs on a fresh machine. Uses only Node's own modules, because nothing else may be
// installed yet.
import { execFileSync, spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import {
  accessSync,
  chmodSync,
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

const neededNode = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).engines.node.replace('>=', '')
if (neededNode.localeCompare(process.versions.node, undefined, { numeric: true }) > 0) {
  fail(
    `Node.js ${neededNode} or newer is required, but this is ${process.version}. Get it from https://nodejs.org`,
  )
}

/** Fails if options were given without "--" before them: npm keeps such options for itself. */
export function refuseLostOptions(command, names) {
  const lost = names.filter(name => `npm_config_${name}` in process.env)
  if (lost.length) fail(`Put options after “--”, as in:  ${command} -- --${lost[0]} …`)
}

const emulator = '/usr/lib/google-cloud-sdk/platform/cloud-firestore-emulator/cloud_firestore_emulator'
/** Path of the Firestore emulator, an optional component of the Google Cloud CLI; undefined if it isn't installed. */
export const firestoreEmulator = isThere(emulator) ? emulator : undefined

/**
 * Whether tests can start their own sound server. Its programs aren't installed automatically, because that could mute
 * a desktop.
 */
export const hasSoundServer = ['pulseaudio', 'pactl', 'parec'].every(onPath)

/** Debian packages, each with a check whether it is installed. */
const systemPackages = {
  libmpv2: () => hasLibrary('libmpv.so.2'),
  libturbojpeg0: () => hasLibrary('libturbojpeg.so.0'),
  chromium: () => ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'].some(onPath),
  ffmpeg: () => onPath('ffmpeg'),
  make: () => onPath('make'),
  'g++': () => onPath('g++'),
  python3: () => onPath('python3'),
}
/** System packages that tests need: for the player, its window, and the streams that it plays. */
export const testPackages = ['libmpv2', 'libturbojpeg0', 'chromium', 'ffmpeg']
/** System packages for compiling npm packages that have no prebuilt version for this machine. */
const buildTools = ['make', 'g++', 'python3']

/**
 * Waits for a turn to install and build, so that players started at the same time do so one after another. The returned
 * function ends the turn. The turn also ends with the process: it is held by an abstract socket, which leaves no file
 * behind.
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

/**
 * Installs the npm packages in the lock file, unless exactly those are installed. If those don't work with this version
 * of Node, rebuilds them.
 */
export async function installPackages() {
  if (!arePackagesInstalled()) {
    const { isDone, told } = await npmWithTools('Installing packages (takes about a minute)', 'ci')
    const isBuilding = /gyp/.test(told)
    if (!isDone)
      failWith(
        told,
        isBuilding
          ? 'A package could not be built for this machine.'
          : 'The packages could not be installed. Can this machine reach the npm registry?',
      )
  } else if (!doPackagesFit()) {
    const { isDone, told } = await npmWithTools('Node.js has changed: rebuilding packages', 'rebuild')
    if (!isDone || !doPackagesFit())
      failWith(
        told,
        `The packages could not be built for Node.js ${process.version}. Delete the node_modules folder and try again; if that doesn’t help, use an LTS release of Node.js.`,
      )
  }
}

/** Runs npm. If it fails to compile a package, installs missing build tools and tries again. */
async function npmWithTools(text, command) {
  const first = await npm(text, [command], root)
  if (first.isDone || !/gyp/.test(first.told) || !buildTools.some(isMissing)) return first
  await installSystemPackages(buildTools)
  return npm(text, [command], root)
}

/**
 * Installs packages from `FOLDER/package.json` that few people need, in a cache folder shared by all checkouts. Returns
 * that folder.
 */
export async function installOptionalPackages(folder, names) {
  const { dependencies, devDependencies } = JSON.parse(
    readFileSync(join(root, folder, 'package.json'), 'utf8'),
  )
  const wanted = names.map(name => `${name}@${{ ...dependencies, ...devDependencies }[name]}`)
  const cache = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'telvane-quor')
  const installed = join(cache, wanted.join('+'))
  if (isThere(installed)) return installed
  mkdirSync(cache, { recursive: true })
  // Installs into a temporary folder that gets its final name only when complete, in case of parallel or interrupted
  // installations.
  const unfinished = mkdtempSync(join(cache, 'unfinished-'))
  writeFileSync(join(unfinished, 'package.json'), '{ "private": true }')
  const text = `Installing ${wanted.join(', ')} (takes about a minute)`
  const { isDone, told } = await npm(text, ['install', '--ignore-scripts', ...wanted], unfinished)
  try {
    if (isDone) renameSync(unfinished, installed)
  } catch {
    // Another process was faster.
  }
  rmSync(unfinished, { recursive: true, force: true })
  if (!isThere(installed))
    failWith(told, `${names.join(', ')} could not be installed. Can this machine reach the npm registry?`)
  return installed
}

/** Compares our lock file with the one that npm writes to node_modules when an installation is complete. */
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

/**
 * Whether the installed packages work with this version of Node. Some are built for only one version; the last version
 * that worked is recorded in node_modules.
 */
function doPackagesFit() {
  const note = join(root, 'node_modules/.built-for')
  const { modules } = process.versions
  try {
    if (isThere(note) && readFileSync(note, 'utf8') === modules) return true
    rmSync(note, { force: true })
    // In a separate process: this one would keep the broken module loaded even after it was rebuilt.
    execFileSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"], {
      cwd: root,
      stdio: 'ignore',
    })
    writeFileSync(note, modules)
    return true
  } catch {
    return false
  }
}

const npm = (text, args, folder) =>
  patiently(text, 'npm', [...args, '--no-audit', '--no-fund', '--loglevel=error'], { cwd: folder })

/** Runs a slow command and shows that it is still working. `told` is its error output. */
async function patiently(text, command, args, options) {
  process.stdout.write(`${text} …`)
  const dots = setInterval(() => process.stdout.write('.'), 3000)
  const child = spawn(command, args, { stdio: ['ignore', 'ignore', 'pipe'], ...options })
  let told = ''
  child.stderr.on('data', piece => {
    told += piece
  })
  const status = await once(child, 'close').then(
    ([code]) => code,
    error => {
      told += error.message
    },
  )
  clearInterval(dots)
  process.stdout.write('\n')
  return { isDone: status === 0, told }
}

/**
 * Installs missing system packages. Without root rights or apt-get, prints the command for installing them and ends the
 * process.
 */
export async function installSystemPackages(names) {
  const missing = names.filter(isMissing)
  if (missing.length === 0) return
  const command = `apt-get install -y --no-install-recommends ${missing.join(' ')}`
  if (process.getuid?.() !== 0 || !onPath('apt-get'))
    fail(`System packages are missing. Install them with:  sudo ${command}`)
  const options = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  // Updates the package list first, because an outdated one names versions that can no longer be downloaded.
  await patiently('Updating the list of system packages', 'apt-get', ['update', '-qq'], options)
  const { told } = await patiently(
    `Installing ${missing.join(', ')}`,
    'apt-get',
    command.split(' ').slice(1),
    options,
  )
  const still = missing.filter(isMissing)
  if (still.length) failWith(told, `${still.join(', ')} could not be installed. Try:  sudo ${command}`)
}

const isMissing = name => !systemPackages[name]()

/**
 * Gives this process and its children their own temporary folder, which is deleted at the end, even after a failure.
 * Test streams are kept outside it, because creating them again would take as long as running many tests.
 */
export function takeTemporaryFolder() {
  process.env.TELVANE_STREAMS ??= join(tmpdir(), `telvane-streams-${userInfo().uid}`)
  const folder = mkdtempSync(join(tmpdir(), 'telvane-'))
  // Some tests run processes as another user, who needs access.
  chmodSync(folder, 0o711)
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

function failWith(told, message) {
  console.error(told.trimEnd())
  fail(message)
}

function fail(message) {
  console.error(message)
  process.exit(1)
}
