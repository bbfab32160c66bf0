import { detectQualityLabel, normalizeQualityTag } from './quality'

export interface TitleTags {
  qualityTag: string | null
  languageTag: string | null
  resolution: string | null
  isArabic: boolean
}

const arabicLetter = /[\u0600-\u06FF]/

export function hasArabicLetters(text: string): boolean {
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
