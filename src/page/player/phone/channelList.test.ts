import { runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { allGroups } from '../../data/CatalogSection'
import { openCatalog } from '../../data/catalog.fixture'
import { CatalogScreenState } from '../../library/phone/CatalogScreenState'
import { zapListFor } from '../../live/zapListFor'
import { closeToFirstPage, openPage } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'
import { TestScreen } from './screen.fixture'

/** The player above the channel screen, opened as `useLivePreview` opens it, after choosing "Deportes 5". */
async function openChannel({ opensGroup = 'Deportes' } = {}) {
  const { catalog, data, provider, store, preferences, imports } = await openCatalog({ isTvDevice: false })
  const importDay = (day: number) => {
    const group = (name: string, count: number) =>
      Array.from({ length: count }, (_, n) => ({
        name: `${name} ${n + 1}`,
        categoryName: name,
        url: `http://tv.example/${day}/${name}${n + 1}.ts`,
      }))
    return store(provider.id, 'live', [...group('Cine', 150), ...group('Deportes', 20)])
  }
  await importDay(1)
  await catalog.listsChanged()
  const search = { searchCatalogWithAi: vi.fn() }
  const screen = new CatalogScreenState('live', { catalog, data, search, preferences, imports })
  onTestFinished(screen.follow())
  screen.selectGroup('Deportes')
  await vi.waitFor(() => expect(screen.items).toHaveLength(20))
  const channel = screen.items[4]!
  screen.selectGroup(opensGroup)
  await vi.waitFor(() => expect(screen.section.shownFilter.group).toBe(opensGroup))
  const app = { catalog, device: { data } } as unknown as AppObjects
  const zapList = zapListFor(app, screen, channel)
  const player = new TestScreen({ url: channel.url, title: channel.name, isLive: true, channel, zapList })
  Object.assign((player as unknown as { services: { catalog: object } }).services.catalog, {
    followItem: catalog.followItem.bind(catalog),
  })
  void openPage(() => null)
  onTestFinished(closeToFirstPage)
  await player.play()
  const next = async () => {
    player.state.run.zapping.zapBy(true)
    await player.clock.advanceSettled(3000)
    return player.state.playback.channel!.name
  }
  const settled = () => new Promise(resolve => setTimeout(resolve, 300))
  return { catalog, imports, importDay, next, settled, player, screen }
}

test.each([
  ['another group is shown', 'Cine'],
  ['the list shown has loaded only the channels before it', allGroups],
])('goes on from the playing channel if %s', async (_, opensGroup) => {
  const { next, player } = await openChannel({ opensGroup })
  const { zapping } = player.state.run
  await vi.waitFor(() => expect(zapping.zapList!.channels).toHaveLength(20))
  expect(await next()).toBe('Deportes 6')
})

test('keeps its channels when the list below is reloaded', async () => {
  const { catalog, imports, importDay, next, settled, screen } = await openChannel()
  await importDay(1)
  runInAction(() => imports.catalogRevision++)
  await catalog.itemsChanged()
  await settled()
  expect(await next()).toBe('Deportes 6')
  closeToFirstPage()
  expect(screen.group).toBe(allGroups)
})

test('keeps changing channels after one was changed just as a refresh ended', async () => {
  const { catalog, importDay, next, settled, player } = await openChannel()
  await importDay(2)
  const shown = catalog.itemsChanged()
  player.state.run.zapping.zapBy(true)
  await shown
  await settled()
  expect(await next()).toBe('Deportes 7')
})
