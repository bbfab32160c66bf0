import {
  installOptionalPackages,
  installPackages,
  installSystemPackages,
  refuseLostOptions,
  takeTurn,
} from './setup.mjs'

/** Installs what is missing, builds the parts that are out of date, and runs the player until it ends. */
export async function runPlayer(command, parts, openWorkshop) {
  refuseLostOptions(command, ['device', 'manufacturer', 'data', 'port', 'cloud', 'window'])
  const args = process.argv.slice(2)
  const asksForHelp = args.includes('--help')
  const endTurn = await takeTurn()
  if (!asksForHelp) {
    const window = args.includes('--no-window') ? [] : ['chromium']
    await installSystemPackages(['libmpv2', 'libturbojpeg0', ...window])
  }
  await installPackages()
  if ([...args, process.env.TELVANE_CLOUD ?? ''].some(arg => /^(--cloud=)?firebase:/.test(arg))) {
    process.env.TELVANE_FIREBASE_SDK ??= await installOptionalPackages('firebase', ['firebase'])
  }
  const { buildIfNeeded } = await import('./build.mjs')
  await buildIfNeeded(parts)
  endTurn()
  const { run } = await import('../dist/device/main.js')
  try {
    await run(args, asksForHelp ? undefined : await openWorkshop?.())
  } catch (error) {
    console.error(error.message)
    process.exit(1)
  }
}
