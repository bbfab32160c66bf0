/** The country of a device's locale, in its present code ("ZR" is now "CD"); Spain when it names none. */
export function exploreRegion(deviceLocale: string): string {
  try {
    const { region } = new Intl.Locale(deviceLocale.replaceAll('_', '-'))
    // Larger regions have numbers.
    return region?.length === 2 ? region : 'ES'
  } catch {
    return 'ES'
  }
}
