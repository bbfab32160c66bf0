import { expect, test, vi } from 'vitest'
import { newProvider, newStreamItem } from '../../core/catalog'
import type { TitleLookup } from '../../device/api'
import { ProvidersState } from './ProvidersState'
import { TitleLookups } from './TitleLookups'

const itemFor = (title: string) => newStreamItem({ name: `${title} 4K`, url: title, categoryName: 'Cine' })

async function openLookups() {
  const provider = { ...newProvider({ isM3u: false, name: 'Casa', isActive: true }), id: 7 }
  const providers = new ProvidersState({ getAllProviders: async () => [provider] })
  const data = {
    findTitles: vi.fn(async ({ titles }: TitleLookup) => titles.map(itemFor)),
    matchTitles: vi.fn(async ({ titles }: TitleLookup) => titles.map(title => [itemFor(title)])),
  }
  const lookups = new TitleLookups(providers, data)
  return { providers, data, lookups }
}

test('the titles of a whole screen are one request, and none the next time', async () => {
  const { providers, data, lookups } = await openLookups()
  expect(await lookups.findTitle('movie', 'Dark City')).toBeNull()
  expect(await lookups.matchTitle('movie', 'Dark City')).toEqual([])
  await providers.reload()

  const titles = Array.from({ length: 60 }, (_, index) => `Film ${index}`)
  const find = () => Promise.all(titles.map(title => lookups.findTitle('movie', title)))
  expect((await find()).map(item => item?.name)).toEqual(titles.map(title => `${title} 4K`))
  await find()
  expect(data.findTitles.mock.calls).toEqual([[{ providerId: 7, type: 'movie', titles }]])

  await Promise.all([
    lookups.findTitle('series', 'Film 1'),
    lookups.findTitle('movie', 'Film 1', ['Cine']),
    lookups.findTitle('movie', ' '),
  ])
  expect(data.findTitles).toHaveBeenCalledTimes(3)

  providers.itemsChanged()
  await find()
  expect(data.findTitles).toHaveBeenCalledTimes(4)
})

test('a lookup that failed is made again', async () => {
  const { providers, data, lookups } = await openLookups()
  await providers.reload()
  data.matchTitles.mockRejectedValueOnce(new Error('busy'))
  await expect(lookups.matchTitle('series', 'Dark')).rejects.toThrow('busy')
  expect(await lookups.matchTitle('series', 'Dark')).toEqual([itemFor('Dark')])
})
