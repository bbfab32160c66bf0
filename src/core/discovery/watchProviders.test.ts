import { expect, test } from 'vitest'
import { tmdbImagesAt } from './tmdbItem'
import { addWhereToWatchUtm, buildProviderLink, offerKindLabel, readWatchProviders } from './watchProviders'

const read = (results: unknown, regions = ['ES', 'US']) =>
  readWatchProviders({ results }, regions, tmdbImagesAt('https://images.test'))
const service = (
  provider_id: unknown,
  provider_name: unknown = `S${provider_id}`,
  logo_path: unknown = null,
) => ({
  provider_id,
  provider_name,
  logo_path,
})

test('lists each service once, with all its offers', () => {
  const answer = read({
    ES: {
      link: 'https://watch.test/1',
      flatrate: [service(8, 'Zeta'), service(9, 'Old name')],
      buy: [service(3, 'beta'), service(3, 'beta'), service(4, ' ')],
      rent: [service(3, 'beta')],
      free: [service(9, 'Alfa', '/a.png'), service(3, 'Beta')],
      ads: [service(8, 'Zeta'), 'odd'],
    },
  })
  expect(answer).toEqual({
    link: 'https://watch.test/1',
    providers: [
      {
        providerId: 9,
        providerName: 'Alfa',
        logoUrl: 'https://images.test/t/p/w300/a.png',
        offers: ['subscription', 'free'],
      },
      { providerId: 3, providerName: 'Beta', logoUrl: '', offers: ['rent', 'buy', 'free'] },
      { providerId: 8, providerName: 'Zeta', logoUrl: '', offers: ['subscription', 'ads'] },
    ],
  })
  expect(answer!.providers[0]!.offers.map(offerKindLabel).join(' · ')).toBe('Suscripción · Gratis')
})

test.each([
  [{ ES: { link: 'es' }, US: { link: 'us' } }, 'es'],
  [{ FR: { link: 'fr' }, US: { link: 'us' } }, 'us'],
  [{ FR: { link: 'fr' }, DE: { link: 'de' } }, undefined],
  [{ ES: {} }, ''],
  [{}, undefined],
  [null, undefined],
])('the link in %j is %s', (results, link) => expect(read(results)?.link).toBe(link))

test('throws if the answer makes no sense', () => {
  expect(() => read({ ES: { flatrate: 'none' } })).toThrow()
  expect(() => read({ ES: { flatrate: [service('8')] } })).toThrow()
})

test('a service without its own address leads to the title’s page', () => {
  const title = { kind: 'series', tmdbId: 7, title: ' El faro & yo ', region: 'es' } as const
  const max = { providerId: 5, providerName: ' Max ' }
  const campaign = 'utm_medium=in_app_referral&utm_campaign=where_to_watch&utm_content=tv'
  expect(buildProviderLink(title, max, 'https://watch.test/7?locale=ES&utm_source=x')).toBe(
    `https://watch.test/7?locale=ES&utm_source=x&${campaign}`,
  )
  expect(buildProviderLink(title, max, ' ')).toBeUndefined()
  expect(buildProviderLink(title, max, undefined)).toBeUndefined()
  expect(
    buildProviderLink(title, max, undefined, { max: 'https://max.test/{region}/{media}/{tmdb_id}/{title}' }),
  ).toBe(`https://max.test/ES/tv/7/El%20faro%20%26%20yo?utm_source=telvane&${campaign}`)
  expect(addWhereToWatchUtm('no address', 'movie')).toBeUndefined()
})
