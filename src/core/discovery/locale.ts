/**
 * The language in which the metadata service is asked, from the device's locale: "es-MX", or "en-US" for whom it
 * can't tell.
 */
export function tmdbLanguageTag(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  if (language && region) return `${language}-${region}`
  return language === 'es' ? 'es-ES' : 'en-US'
}

/** The country whose lists are shown. */
export function tmdbDefaultRegion(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  // Larger regions have numbers, and no lists.
  if (region?.length === 2) return region
  return language === 'es' && !region ? 'ES' : 'US'
}

/** The country whose taste puts the titles of a genre in order: that of the interface, else Spain. */
export function genreBrowserRegion(interfaceLocale: string): string {
  const { region } = partsOf(interfaceLocale)
  return region?.length === 2 ? region : 'ES'
}

function partsOf(locale: string): { language?: string; region?: string | undefined } {
  try {
    return new Intl.Locale(locale.replaceAll('_', '-'))
  } catch {
    return {}
  }
}
