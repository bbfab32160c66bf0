/**
 * The language for requests to the metadata service: "es-MX" if the device's locale has a region, or else "es-ES" or
 * "en-US".
 */
export function tmdbLanguageTag(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  if (language && region) return `${language}-${region}`
  return language === 'es' ? 'es-ES' : 'en-US'
}

/** The country whose lists are shown. */
export function tmdbDefaultRegion(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  // Regions larger than a country have numbers, and no lists.
  if (region?.length === 2) return region
  return language === 'es' && !region ? 'ES' : 'US'
}

/** The titles of a genre are ordered by their popularity in this country: the interface's or, without one, Spain. */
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
