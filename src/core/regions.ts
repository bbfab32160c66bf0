/** The country in a device's locale, as its current code ("ZR" is now "CD"); Spain if there is none. */
export function exploreRegion(deviceLocale: string): string {
  try {
    const { region } = new Intl.Locale(deviceLocale.replaceAll('_', '-'))
    // Regions larger than a country have numbers, such as "419" for Latin America.
    return region?.length === 2 ? region : 'ES'
  } catch {
    return 'ES'
  }
}
