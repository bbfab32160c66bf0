// npm run pictures: retakes the pictures in the README. They show a player with the made-up provider of test/world.
import { join } from 'node:path'
import { installPackages, installSystemPackages, root, takeTemporaryFolder, testPackages } from './setup.mjs'

await installSystemPackages(testPackages)
await installPackages()
takeTemporaryFolder()
const { default: sharp } = await import('sharp')
const { runnerImport } = await import('vite')
const load = async path => (await runnerImport(path, { root, configFile: false })).module
const { startWorld } = await load('./test/world/index.ts')
const { askDevice, closeBrowser, openWindow, startPlayer } = await load('./test/player.ts')
const { newProvider } = await load('./src/core/catalog/provider.ts')

const world = await startWorld()
// Hides where titles can be watched, because that would show real streaming services.
world.spoil('/watch/providers', { status: 200, body: '{"results":{}}' })

/** Starts a player for a signed-in user with a list, which its first window imports. */
async function startWithList(device) {
  const player = await startPlayer({ device, env: world.environment })
  await askDevice(player.address, async ({ account, data, database, discovery, platform }) => {
    const { uid, email } = await account.registerWithEmail('vera@correo.example', 'un secreto', 'pictures')
    await account.acceptResponsibleUse(email, uid)
    // The home screen starts with the title that it showed last.
    const [featured] = await discovery.searchTmdbTitles('Estación Aurora 17')
    await platform.preferences.set('featured_titles', JSON.stringify([featured]))
    await database.init()
    const { server, user, password } = world.account
    const list = { xtreamBaseUrl: server, xtreamUser: user, xtreamPassword: password }
    await data.saveProvider(newProvider({ isM3u: false, isActive: true, name: 'Casa', ...list }))
  })
  return player
}

async function take(window, name) {
  await window.waitForLoadState('networkidle')
  // Waits until pictures have faded in.
  await window.waitForTimeout(2000)
  const file = join(root, 'pictures', `${name}.webp`)
  await sharp(await window.screenshot())
    .webp({ quality: 88 })
    .toFile(file)
  console.log(file)
}

const tv = await startWithList('tv')
const home = await openWindow(tv.address, 'tv')
const importing = home.getByText('Continuar en segundo plano')
await importing.waitFor()
await importing.waitFor({ state: 'detached', timeout: 60_000 })
await home.reload()
await take(home, 'tv')
await tv.stop()

const mobile = await startWithList('tablet')
const live = await openWindow(mobile.address, 'tablet')
// Makes the window just short enough to hide the adult channel.
await live.setViewportSize({ width: 1080, height: 602 })
await live.getByText('TV', { exact: true }).first().tap()
await live.getByText('Candil Cine').tap({ timeout: 60_000 })
await live.locator('[data-preview=playing]').waitFor({ timeout: 60_000 })
await live.getByText('EN EMISIÓN').waitFor()
// Scrolls the channel list back: Playwright may have scrolled it to tap a channel that the import's progress covered.
await live.getByText('Mirador HD').scrollIntoViewIfNeeded()
await take(live, 'tablet')

const details = await openWindow(mobile.address, 'phone')
await details.getByText('Pelis').tap()
await details.getByText('La luz de Ártica').first().tap()
await details.getByText('MÁS DETALLES').tap()
await details.getByText('VER TRÁILER').waitFor()
await take(details, 'phone')
await mobile.stop()

await closeBrowser()
await world.close()
