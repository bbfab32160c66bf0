import { additionalInfo, type StreamItem } from '../catalog'
import { detectQualityLabel, normalizeQualityTag } from './quality'

export interface TitleTags {
  qualityTag: string | null
  languageTag: string | null
  resolution: string | null
  isArabic: boolean
}

const arabicLetter = /[\u0600-\u06FF]/

function hasArabicLetters(text: string): boolean {
  return arabicLetter.test(text)
}

/**
 * What an import reads from an item's name and group. Arabic letters in the group's name make the item count as Arabic;
 * in its own name, they only set its language.
 */
export function titleTagsOf(name: string, categoryName: string): TitleTags {
  const isArabic = hasArabicLetters(categoryName)
  return {
    qualityTag: detectQualityLabel(name),
    languageTag: isArabic || hasArabicLetters(name) ? 'AR' : null,
    resolution: normalizeQualityTag(name),
    isArabic,
  }
}

/**
 * Finds a language in a name: " ES ", ".ES.", "|ES", or "ES" at the end. The first language in this list wins. Only
 * capitals count: "La luz de Ártica" isn't German.
 */
const languagesInNames = ['ES', 'EN', 'FR', 'DE', 'IT', 'PT'].map(tag => ({
  tag,
  pattern: new RegExp(String.raw` ${tag} |\.${tag}\.|\|${tag}|${tag}$`),
}))

/** The spoken language of a version, if its list states it: "ES", or an empty string. */
export function versionLanguageTag(item: Pick<StreamItem, 'name' | 'additionalInfoJson'>): string {
  const known = additionalInfo(item)?.language_tag?.trim()
  return known
    ? known.toUpperCase()
    : (languagesInNames.find(({ pattern }) => pattern.test(item.name))?.tag ?? '')
}
