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

/** What an import reads from an item's texts. Only an Arabic group makes the item itself count as Arabic. */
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
 * " ES ", ".ES.", "|ES" or at the end; the first language of the list that is found counts. Only in capitals: "La luz de
 * Ártica" isn't German.
 */
const languagesInNames = ['ES', 'EN', 'FR', 'DE', 'IT', 'PT'].map(tag => ({
  tag,
  pattern: new RegExp(String.raw` ${tag} |\.${tag}\.|\|${tag}|${tag}$`),
}))

/** The language in which a version speaks, as far as its list tells: "ES", or an empty text. */
export function versionLanguageTag(item: Pick<StreamItem, 'name' | 'additionalInfoJson'>): string {
  const known = additionalInfo(item)?.language_tag?.trim()
  return known
    ? known.toUpperCase()
    : (languagesInNames.find(({ pattern }) => pattern.test(item.name))?.tag ?? '')
}
