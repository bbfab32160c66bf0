import { expect, test } from 'vitest'
import { wantedLanguages, wantedLanguagesFirst } from './languages'

const copy = (name: string, categoryName = '') => ({ name, categoryName })
const french = copy('FR - Avatar (2009) 4K', 'FR | 4K UHD')
const latin = copy('Avatar (2009) [LAT] 1080p', 'VOD')
const english = copy('Avatar (2009) 720p', 'UK | Movies')
const spanish = copy('Avatar CASTELLANO', 'VOD')
const unknown = copy('Avatar DUAL', 'Action')
const copies = [french, latin, english, spanish, unknown]

test.each([
  ['of Spain', 'es-ES', [], undefined, [spanish, unknown, latin, french, english]],
  ['of Latin America', 'es_MX', [], undefined, [latin, unknown, spanish, french, english]],
  ['of a country', 'it-FR', [], undefined, [french, unknown, latin, english, spanish]],
  [
    'of most favourite groups',
    'es-ES',
    ['LAT | Cine', 'LAT - Terror', 'ES | Cine'],
    undefined,
    [latin, unknown, spanish, french, english],
  ],
  [
    'of the locale, if favourite groups state only a platform',
    'en',
    ['HBO | Cine'],
    undefined,
    [english, unknown, french, latin, spanish],
  ],
  ['of the chosen copy', 'es-ES', [], french, [french, unknown, spanish, latin, english]],
  [
    'that the viewer speaks, if the chosen copy has two',
    'es',
    [],
    copy('EN/ES - Avatar'),
    [spanish, unknown, english, latin, french],
  ],
  [
    'of the locale, if the chosen copy states none',
    'en-GB',
    [],
    unknown,
    [english, unknown, french, latin, spanish],
  ],
])('copies come first in the language %s', (_, locale, favoriteGroups, like, sorted) => {
  expect(wantedLanguagesFirst(copies, wantedLanguages(favoriteGroups, locale), like && [like])).toEqual(
    sorted,
  )
})

test.each([
  [copy('ES: Avatar'), copy('Avatar (FR)')],
  [copy('4K-EN/ES - Avatar'), copy('EN - Avatar')],
  [copy('ES - Avatar'), copy('ES - Avatar VOSE')],
  [copy('Avatar', 'CASTELLANO'), copy('Avatar', 'LATINO')],
  [copy('Avatar', 'ES | Cine'), copy('Avatar [LAT]', 'ES | Cine')],
  [copy('IT (2017)'), copy('IT - It (2017)')],
  [copy('The Office (US)', 'ES | Series'), copy('The Office (US)', 'FR | Séries')],
  [copy('Avatar', 'PELICULAS EN 4K'), copy('Avatar', 'VOD EN')],
  [copy('Avatar', 'VOD | SPANISH'), copy('Avatar', 'VOD | ENGLISH')],
  [copy('Avatar'), copy('Avatar (Subtitulada)')],
  [copy('Avatar', 'PELICULAS'), copy('Avatar', 'PELICULAS SUBTITULADAS')],
  [copy('Avatar (Subtitulada)'), copy('FR - Avatar')],
  [copy('Avatar'), copy('Avatar (SUB)')],
  [copy('Avatar', 'ANIME'), copy('Avatar', 'ANIME SUB ESPAÑOL')],
  [copy('ES - Avatar [MULTI-SUB]'), copy('Avatar LAT')],
  [copy('Avatar', 'ES | 4K MULTI SUB'), copy('Avatar LAT')],
  [copy('Avatar', 'ES | ANIME DUB & SUB'), copy('Avatar LAT')],
  [copy('Avatar', 'ANIME CASTELLANO/SUB'), copy('Avatar LAT')],
  [copy('Avatar [Castellano]'), copy('Avatar [Español Latino]')],
])('somebody in Spain watches %o rather than %o', (wanted, other) => {
  expect(wantedLanguagesFirst([other, wanted], wantedLanguages([], 'es-ES'))).toEqual([wanted, other])
})

test.each([
  [copy('Avatar', 'LATINO'), copy('Avatar', 'CINE EN ESPAÑOL')],
  [copy('Avatar [Español]'), copy('Avatar (Dublado)')],
])('somebody in Mexico watches %o rather than %o', (wanted, other) => {
  expect(wantedLanguagesFirst([other, wanted], wantedLanguages(['Anime sub español'], 'es-MX'))).toEqual([
    wanted,
    other,
  ])
})

test.each([
  'LAT | Cine',
  '|LAT| Cine',
  'LAT: Cine',
  'lat - cine',
  'LAT-CINE',
  'Películas Latino',
  'PELICULAS EN LATINO',
  'PELICULAS ESPAÑOL LATINO',
])('favourite groups like "%s" state the language that the viewer wants', group => {
  expect(wantedLanguages([group, 'Estrenos', '4K | Cine'], 'es')[0]).toBe('LAT')
})

test.each([
  [['Estrenos', 'Anime VOSE'], 'ES'],
  [['Cine VOSE', 'Series VOSE'], 'VOSE'],
])('somebody in Spain with the favourite groups %o wants %s', (groups, language) => {
  expect(wantedLanguages(groups, 'es-ES')[0]).toBe(language)
})

test.each(['PELICULAS EN ESPAÑOL', 'VOD | SPANISH'])(
  'the favourite group "%s" means the Spanish of the viewer’s country',
  group => {
    expect(['es-MX', 'es-ES'].map(locale => wantedLanguages([group], locale)[0])).toEqual(['LAT', 'ES'])
  },
)
