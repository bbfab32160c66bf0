import { expect, test, vi } from 'vitest'
import { newProvider, newStreamItem } from '../../core/catalog'
import type { KnownTitle } from '../../core/titles/sameTitle'
import type { TitleLookup } from '../../device/api'
import { ProvidersState } from './ProvidersState'
import { TitleLookups } from './TitleLookups'

const named = (name: string) => ({ names: [name] })
const itemFor = ({ names: [name = ''] }: KnownTitle) =>
  newStreamItem({ name: `${name} 4K`, url: name, categoryName: 'Cine' })

async function openLookups() {
  const provider = { ...newProvider({ isM3u: false, name: 'Casa', isActive: true }), id: 7 }
  const providers = new ProvidersState({ getAllProviders: async () => [provider] })
  const data = {
    findTitles: vi.fn(async ({ titles }: TitleLookup) => titles.map(itemFor)),
    matchTitles: vi.fn(async ({ titles }: TitleLookup) => titles.map(title => [itemFor(title)])),
  }
  const viewer = { languages: ['ES'] }
  const lookups = new TitleLookups(providers, data, () => viewer.languages)
  return { providers, data, viewer, lookups }
}

test('looks up the titles of a whole screen in one request, and caches the results', async () => {
  const { providers, data, viewer, lookups } = await openLookups()
  expect(await lookups.findTitle('movie', named('Dark City'))).toBeNull()
  expect(await lookups.matchTitle('movie', named('Dark City'))).toEqual([])
  await providers.reload()

  const titles = Array.from({ length: 60 }, (_, index) => named(`Film ${index}`))
  const find = () => Promise.all(titles.map(title => lookups.findTitle('movie', title)))
  expect((await find()).map(item => item?.name)).toEqual(titles.map(title => `${title.names[0]} 4K`))
  await find()
  expect(data.findTitles.mock.calls).toEqual([[{ providerId: 7, type: 'movie', languages: ['ES'], titles }]])

  await Promise.all([
    lookups.findTitle('series', named('Film 1')),
    lookups.findTitle('movie', named('Film 1'), ['Cine']),
    lookups.findTitle('movie', { names: [] }),
  ])
  expect(data.findTitles).toHaveBeenCalledTimes(3)

  providers.itemsChanged()
  await find()
  expect(data.findTitles).toHaveBeenCalledTimes(4)
  viewer.languages = ['EN']
  await find()
  expect(data.findTitles).toHaveBeenCalledTimes(5)
})

test('repeats a lookup that failed', async () => {
  const { providers, data, lookups } = await openLookups()
  await providers.reload()
  data.matchTitles.mockRejectedValueOnce(new Error('busy'))
  await expect(lookups.matchTitle('series', named('Dark'))).rejects.toThrow('busy')
  expect(await lookups.matchTitle('series', named('Dark'))).toEqual([itemFor(named('Dark'))])
})
