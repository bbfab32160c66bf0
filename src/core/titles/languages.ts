import type { StreamItem } from '../catalog'
import { isLanguageLabel, labelsIn } from './nameLabels'
import { readName } from './readName'

type Copy = Pick<StreamItem, 'name' | 'categoryName'>

/** Labels that mean the same language. Any other label is a language by itself. */
const sameLanguage = [
  'EN ENG UK US USA GB AU IE',
  'ES ESP SPA SPANISH CAST CASTELLANO',
  'LAT LATAM LATINO MX ARG COL CHI PE',
  'FR FRA FRENCH VF VFF VFQ',
  'DE GER AT',
  'PT POR BR',
].map(labels => labels.split(' '))
const languageByLabel = new Map(sameLanguage.flatMap(labels => labels.map(label => [label, labels[0]!])))

/** The language that a label means, as its first label above: "EN" for "uk". */
export const languageOf = (label: string): string =>
  languageByLabel.get(label.toUpperCase()) ?? label.toUpperCase()

/** The languages that a copy's name or group states: "FR" for "FR - Avatar", and for any film in "FR | 4K". */
const languagesOf = ({ name, categoryName }: Copy): string[] =>
  [name, categoryName]
    .flatMap(text => readName(text).labels.flatMap(labelsIn))
    .map(label => label.toUpperCase())
    .filter(label => label === 'IT' || isLanguageLabel(label))
    .map(languageOf)

/** The languages of a locale and its country. Spanish includes that of Latin America. */
const languagesIn = (locale: string): string[] =>
  locale.split(/[-_]/).flatMap(code => (languageOf(code) === 'ES' ? ['ES', 'LAT'] : languageOf(code)))

/**
 * Moves copies in other languages to the end. The right language is that of `like`, a copy that the user has chosen, or
 * else that of the locale ("es-AR"). Copies that state no language stay where they are.
 */
export function otherLanguagesLast<Item extends Copy>(
  copies: readonly Item[],
  locale: string,
  like?: Copy,
): readonly Item[] {
  const chosen = like ? languagesOf(like) : []
  const right = chosen.length ? chosen : languagesIn(locale)
  const isOther = (copy: Copy) => {
    const languages = languagesOf(copy)
    return languages.length > 0 && !languages.some(language => right.includes(language))
  }
  return [...copies.filter(copy => !isOther(copy)), ...copies.filter(isOther)]
}
