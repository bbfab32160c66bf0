/*
 * Checks which services each home screen offers in a country, which id a service has there, and
 * which colour belongs to a provider's name. Services are compared by name, so the expected lists
 * also fix their order.
 */
import { expect, test } from 'vitest'
import { platformColorOf, platformsForRegion, providerIdForRegion } from './streamingPlatforms'

const names = (home: 'phone' | 'tv', region: string) =>
  platformsForRegion(home, region).map(({ name }) => name)

test('each home offers the services available in the country, in its own order', () => {
  const everywhere = ['Netflix', 'Prime Video', 'Apple TV+', 'Disney+', 'Max']
  expect(names('phone', 'ES')).toEqual([...everywhere, 'Movistar+', 'Rakuten TV', 'Filmin', 'SkyShowtime'])
  expect(names('phone', 'US')).toEqual(everywhere)
  // Of the services limited to certain countries, only Rakuten TV lists GB.
  expect(names('phone', 'GB')).toEqual([...everywhere, 'Rakuten TV'])
  const onTv = ['Netflix', 'MAX', 'Disney+', 'Prime Video', 'Apple TV+']
  // Rakuten TV and SkyShowtime are missing even in Spain, because the TV has its own list.
  expect(names('tv', 'ES')).toEqual([...onTv, 'Filmin', 'Movistar+'])
  expect(names('tv', 'US')).toEqual(onTv)
})

test('a service may have a different id in other countries', () => {
  const primeVideo = platformsForRegion('tv', 'ES').find(({ name }) => name === 'Prime Video')!
  const ids = ['ES', 'US', 'MX'].map(region => providerIdForRegion(primeVideo, region))
  // Spain has no entry in `idsByRegion`, so the service's general id applies.
  expect(ids).toEqual([119, 9, 9])
})

test('a service gets the colour of the platform whose first word is in its name', () => {
  expect(platformColorOf('Amazon Prime Video')).toBe('#0085B5')
  expect(platformColorOf('Disney Plus')).toBe('#333333')
})
