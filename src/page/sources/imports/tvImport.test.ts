import { expect, test } from 'vitest'
import { HastyClock, setUpImports } from './importing.fixture'

async function setUpTv() {
  const clock = new HastyClock()
  return { clock, ...(await setUpImports({ isTvDevice: true, clock })) }
}

test('a TV device streams the kinds one after another, and the screens load when all have arrived', async () => {
  const { world, notifier, messages, clock, catalog, ...rest } = await setUpTv()
  const provider = await rest.addAccount(world.account)
  expect(await notifier.startImport(provider)).toBe(true)
  expect(messages).toEqual([
    'Conectando al servidor…',
    'Verificando credenciales…',
    'Descargando categorías…',
    'Descargando canales Live…',
    'Live… 23 canales',
    '23 canales live importados',
    'Descargando series…',
    'Series… 6',
    '6 series importadas',
    'Descargando películas…',
    'Películas… 27',
    '27 películas importadas',
    'Aplicando lista…',
    '56 canales listos',
  ])
  expect(clock.pauses).toEqual([10_000, 3_000])
  expect(catalog.log).toEqual(['emptyArtwork', 'itemsChanged'])
  expect(notifier).toMatchObject({
    showKindProgress: true,
    liveProgress: 1,
    moviesProgress: 1,
    totalCount: 56,
  })
  expect(await rest.synced(provider)).toMatchObject({ lastSyncStatus: 'ok', channelCount: 56 })
})

test('the next import removes groups that the provider has dropped', async () => {
  const { world, notifier, addAccount, data } = await setUpTv()
  const provider = await addAccount(world.account)
  await notifier.startImport(provider)
  const [film] = await data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 1 })
  expect(await data.getDistinctCategories(provider.id, 'movie')).toContain(film!.categoryName)

  world.spoil('get_vod_categories', { body: '[]' })
  world.spoil('get_vod_streams', { body: '[{"name":"Norte","stream_id":1,"category_name":"Nuevo"}]' })
  await notifier.startImport(provider)
  expect(await data.getDistinctCategories(provider.id, 'movie')).toEqual(['Nuevo'])
})

test('an outage leaves the stored catalog and is never recorded as "ok"', async () => {
  const { world, notifier, catalog, addAccount, data, synced } = await setUpTv()
  const provider = await addAccount(world.account)
  await notifier.startImport(provider)

  const restore = world.spoil(/get_series|get_vod/, { status: 503 })
  expect(await notifier.startImport(provider)).toBe(true)
  expect(await synced(provider)).toEqual({
    lastSyncStatus: 'partial',
    lastSyncMessage: 'Live listo (56); películas/series no disponibles ahora.',
    channelCount: 56,
  })
  restore()

  world.spoil(/get_live_streams|get_series|get_vod/, { status: 503 })
  catalog.log.length = 0
  expect(await notifier.startImport(provider)).toBe(false)
  expect(notifier.error).toBe('El servidor respondió con un error (HTTP 503). Inténtalo de nuevo más tarde.')
  expect(await synced(provider)).toMatchObject({ lastSyncStatus: 'error' })
  expect(await data.countStreamsByType(provider.id)).toEqual({ live: 23, movie: 27, series: 6 })
})

test('series that arrive empty are retried; an account without any is complete', async () => {
  const { world, notifier, clock, addAccount, synced, data } = await setUpTv()
  const provider = await addAccount(world.account)
  world.spoil('get_series&', { body: '[]' })
  world.spoil(/get_series$/, { body: '[]' })
  expect(await notifier.startImport(provider)).toBe(true)
  expect(clock.pauses).toEqual([10_000, 2_000, 5_000, 10_000, 3_000, 10_000, 2_000, 5_000, 10_000, 3_000])
  expect(await synced(provider)).toMatchObject({ lastSyncStatus: 'ok', channelCount: 50 })
  expect(await data.countStreamsByType(provider.id)).toEqual({ live: 23, movie: 27, series: 0 })
})
