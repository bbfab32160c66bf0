import { observable, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { numbered, openCatalog } from '../data/catalog.fixture'
import { snackBars } from '../ui/routes/snackBar'
import type { AppObjects } from '../window/AppObjects'
import { openTitleDetails } from './openTitleDetails'
import { RelatedTitles } from './RelatedTitles'
import { showNotInCatalogSheet } from './showNotInCatalogSheet'
import type { TitleMetadata } from './TitleMetadata'

vi.mock('./openTitleDetails', () => ({ openTitleDetails: vi.fn() }))
vi.mock('./showNotInCatalogSheet', () => ({ showNotInCatalogSheet: vi.fn() }))

const suggestion = (title: string) => ({ id: title, title, poster_path: '', vote_average: '7.1' }) as TmdbItem

test('shows other films of the group until the service suggests some, and marks those the user has', async () => {
  const { catalog, data, provider, store } = await openCatalog()
  const group = [
    { name: 'Nueve inviernos' },
    { name: 'NUEVE INVIERNOS ', url: 'http://tv.example/copy' },
    ...numbered('Otra', 60),
  ]
  await store(provider.id, 'movie', [...group, { name: 'Marea de abril', categoryName: 'Drama' }])
  await catalog.listsChanged()
  const [item] = await data.findStreamsPage({ providerId: provider.id, type: 'movie', limit: 1 })
  const metadata = observable({ related: [] as TmdbItem[] }, {}, { deep: false })
  const findTitles = vi.spyOn(data, 'findTitles')

  const app = { catalog, device: { data } } as unknown as AppObjects
  const related = new RelatedTitles(app, item!, metadata as unknown as TitleMetadata)
  onTestFinished(related.follow())
  await vi.waitFor(() => expect(related.titles).toHaveLength(24))
  expect(related.areOfGroup).toBe(true)
  expect(related.titles[0]?.title).toBe('Otra 1')

  runInAction(() => (metadata.related = ['Marea de abril', 'Niebla sur'].map(suggestion)))
  expect(related.titles.map(({ item }) => item)).toEqual([undefined, undefined])
  await vi.waitFor(() => expect(related.titles[0]?.item?.name).toBe('Marea de abril'))
  expect(related.titles[1]?.item).toBeNull()
  expect(findTitles).toHaveBeenCalledTimes(1)
  for (const title of related.titles) await related.open(title)
  expect(openTitleDetails).toHaveBeenCalledExactlyOnceWith(related.titles[0]!.item)
  expect(showNotInCatalogSheet).toHaveBeenCalledExactlyOnceWith(app, 'Niebla sur')

  await store(provider.id, 'movie', [{ name: 'Niebla sur' }])
  await catalog.itemsChanged()
  await vi.waitFor(() =>
    expect(related.titles.map(({ item }) => item?.name)).toEqual([undefined, 'Niebla sur']),
  )

  findTitles.mockRejectedValueOnce(new Error('busy'))
  runInAction(() => (metadata.related = [suggestion('NIEBLA SUR')]))
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(related.titles[0]?.item, 'not known, which is not the same as missing').toBeUndefined()
  findTitles.mockRejectedValueOnce(new Error('busy'))
  await related.open(related.titles[0]!)
  expect(showNotInCatalogSheet).toHaveBeenCalledTimes(1)
  expect(snackBars.current?.text).toBe('No se pudo completar la búsqueda.')
  await related.open(related.titles[0]!)
  expect(openTitleDetails).toHaveBeenLastCalledWith(expect.objectContaining({ name: 'Niebla sur' }))
})
