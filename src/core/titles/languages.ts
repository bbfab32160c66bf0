import type { StreamItem } from '../catalog'
import { areLabels, countryBehind, isLanguageLabel, labelsIn } from './nameLabels'
import { readName } from './readName'

type Copy = Pick<StreamItem, 'name' | 'categoryName'>

/** Labels that mean the same language. Any other label is a language by itself. */
const sameLanguage = [
  'EN ENG ENGLISH UK US USA GB AU IE',
  'ES ESP SPA SPANISH ESPAÑOL CAST CASTELLANO',
  'LAT LATAM LATINO MX ARG COL CHI PE',
  'FR FRA FRENCH TRUEFRENCH VF VFF VFQ',
  'DE GER AT',
  'IT ITA',
  'PT POR BR DUBLADO',
  'VOSE VOS VOSI SUB SUBTITULADO SUBTITULADA LEGENDADO',
].map(labels => labels.split(' '))
const languageByLabel = new Map(sameLanguage.flatMap(labels => labels.map(label => [label, labels[0]!])))

/** The first of all labels that mean the same language: "EN" for "uk". */
export const languageOf = (label: string): string =>
  languageByLabel.get(label.toUpperCase()) ?? label.toUpperCase()

/** Even "IT" counts, which may be a title: these labels have already been separated from the title. */
const isLanguage = (label: string) => languageByLabel.has(label) || isLanguageLabel(label)

/** Original versions, with or without subtitles. The language beside such a label is that of the subtitles. */
const isOriginal = (language: string) => /^VO(?:S|$)/.test(language)

/** "MULTI-SUB", "DUB & SUB" and "LATINO/SUB" copies have subtitles, but may be dubbed. */
const mayBeDubbed = (text: string) => /\b(?:MULTI|DUAL|DUB|(?:LAT|CAST)\w* ?[/&+] ?SUB)/i.test(text)

function languagesAmong(labels: readonly string[]): string[] {
  // "Español Latino" is one language, "Latino/Español" are two.
  const text = labels
    .join(' ')
    .toUpperCase()
    .replace(/\b(?:ESPAÑOL|SPANISH)[ -](?=LAT)/g, '')
  return labelsIn(text)
    .filter(word => isLanguage(word) && !(word === 'SUB' && mayBeDubbed(text)))
    .map(languageOf)
}

/** In Spanish group names, "EN" and "DE" are prepositions: "CINE EN 4K", "SERIES DE ANIME", "4K EN ESPAÑOL". */
const prepositions =
  /(?<=\b(?:CINE|PELIS?|PEL[IÍ]CULAS?|SERIES?|ESTRENOS?) )(?:EN|DE) (?=[\p{L}\d])|\bEN (?=ESPAÑOL|LATINO|CASTELLANO)/gu

/** The country code in front of a group's name: "ES" for "es | Cine" and "ES-Drama", "LAT" for "LAT| Terror". */
const prefixOf = (groupName: string) => /^([A-ZÀ-Ü]{2,4})\s*[|-]/.exec(groupName.trim().toUpperCase())?.[1]

/** Groups with subtitles: "Películas subtituladas", "ANIME SUB", "SERIES SUB ESPAÑOL". */
const subtitledGroup = /subtitulad[ao]s|\bsub\b/i

function languagesOfGroup(groupName: string): string[] {
  if (subtitledGroup.test(groupName) && !mayBeDubbed(groupName)) return ['VOSE']
  const name = groupName.replace(prepositions, '')
  const labels = areLabels(name) ? [name] : [prefixOf(name) ?? '', ...readName(name).labels]
  return [...new Set(languagesAmong(labels))]
}

/**
 * The languages that a copy's name states or, if it states none, its group: "FR" for "FR - Avatar", and for "Avatar" in
 * "FR | 4K".
 */
function languagesOf({ name, categoryName }: Copy): string[] {
  // "The Office (US)" is the American series, in any language.
  const country = countryBehind(name)
  const ofName = languagesAmong(readName(name).labels.filter(label => label !== country))
  const ofGroup = languagesOfGroup(categoryName)
  const original = [...ofName, ...ofGroup].filter(isOriginal)
  return [original, ofName, ofGroup].find(languages => languages.length) ?? []
}

/** The languages of a locale and its country, best first. People in Latin America prefer their own Spanish. */
function languagesIn(locale: string): string[] {
  const [language = '', country = ''] = locale.toUpperCase().split(/[-_]/)
  if (language === 'ES') return country && country !== 'ES' ? ['LAT', 'ES'] : ['ES', 'LAT']
  return [language, country].filter(Boolean).map(languageOf)
}

function mostFrequent(values: readonly string[]): string[] {
  const counts = new Map<string, number>()
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1)
  const most = Math.max(...counts.values())
  return [...counts.keys()].filter(value => counts.get(value) === most)
}

/** The most frequent country codes in front of these names, in lower case. */
export const dominantCountryPrefixes = (groupNames: readonly string[]): Set<string> =>
  new Set(mostFrequent(groupNames.flatMap(name => prefixOf(name)?.toLowerCase() ?? [])))

/**
 * The languages that the viewer wants, best first: the one that most favourite groups state, as in "LAT | Cine",
 * "|LAT| Cine" or "Cine Latino", then those of the locale, which may be only a language ("es").
 */
export function wantedLanguages(favoriteGroups: readonly string[], locale = ''): string[] {
  const ofLocale = languagesIn(locale)
  // In Latin America, "Cine en español" probably doesn't mean the Spanish of Spain.
  const meant = (name: string) =>
    ofLocale[0] === 'LAT' ? name.replace(/(?:español|spanish)\b/i, 'LATINO') : name
  const stated = favoriteGroups.map(meant).map(languagesOfGroup)
  // One "Anime VOSE" among other favourites doesn't mean that the viewer wants all films in the original version.
  const wantsOriginals = stated.every(languages => languages.some(isOriginal))
  const languages = stated.flat().filter(language => isOriginal(language) === wantsOriginals)
  return [...new Set([...mostFrequent(languages), ...ofLocale])]
}

/**
 * Sorts copies by the languages that the viewer wants. If the viewer has already chosen copies (`like`), the languages of
 * the first one that states any take precedence. Copies that state no language count as being in the best one available.
 */
export function wantedLanguagesFirst<Item extends Copy>(
  copies: readonly Item[],
  wanted: readonly string[],
  like: readonly Copy[] = [],
): readonly Item[] {
  const read = copies.map(copy => ({ copy, languages: languagesOf(copy) }))
  const chosen = like.map(languagesOf).find(languages => languages.length) ?? []
  const isAvailable = (language: string) => read.some(({ languages }) => languages.includes(language))
  const order = [...wanted.filter(language => chosen.includes(language)), ...chosen, ...wanted].filter(
    isAvailable,
  )
  const rankOf = (languages: string[]) => {
    if (!languages.length) return 0
    const best = order.findIndex(language => languages.includes(language))
    // Among the languages that the viewer doesn't want, the original one comes first.
    return best >= 0 ? best : order.length + (languages.some(isOriginal) ? 1 : 2)
  }
  return read
    .map(({ copy, languages }) => ({ copy, rank: rankOf(languages) }))
    .sort((one, other) => one.rank - other.rank)
    .map(({ copy }) => copy)
}
