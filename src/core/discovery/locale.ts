/**
 * The language for requests to the metadata service, such as "es-MX": the language and region of the device's locale
 * or, if it has no region, "es-ES" for Spanish and "en-US" for any other language.
 */
export function tmdbLanguageTag(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  if (language && region) return `${language}-${region}`
  return language === 'es' ? 'es-ES' : 'en-US'
}

/**
 * The country for the metadata service's lists of titles: the device's or, without one, Spain for "es" and the US for
 * any other locale.
 */
export function tmdbDefaultRegion(deviceLocale: string): string {
  const { language, region } = partsOf(deviceLocale)
  // Regions larger than a country have numbers, such as "419" for Latin America. The metadata service has no lists for
  // them.
  if (region?.length === 2) return region
  return language === 'es' && !region ? 'ES' : 'US'
}

/**
 * The country whose most popular titles come first on the TV's genre screen: the one in the interface's locale
 * ("es-MX") or, if that has none ("en"), Spain.
 */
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
