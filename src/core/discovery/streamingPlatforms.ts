/** A streaming service whose new titles are shown on a home screen. */
export interface StreamingPlatform {
  /** The metadata service's id for this streaming service. */
  readonly id: number
  readonly name: string
  /** The service's colour on TVs; empty if only phones and tablets show the service. */
  readonly color: string
  /** The service's ids in countries where they differ. */
  readonly idsByRegion: Readonly<Record<string, number>>
  /** Countries where the service is available; empty if it is available everywhere. */
  readonly regions: readonly string[]
}

const platform = (
  id: number,
  name: string,
  color: string,
  { regions = [], idsByRegion = {} }: Partial<Pick<StreamingPlatform, 'regions' | 'idsByRegion'>> = {},
): StreamingPlatform => ({ id, name, color, regions, idsByRegion })

const primeVideoElsewhere = ['US', 'GB', 'CA', 'AU', 'MX', 'BR', 'AR', 'DE', 'FR', 'IT', 'NL', 'PL']

const netflix = platform(8, 'Netflix', '#C11119')
const primeVideo = platform(119, 'Prime Video', '#0085B5', {
  idsByRegion: Object.fromEntries(primeVideoElsewhere.map(region => [region, 9])),
})
const appleTv = platform(350, 'Apple TV+', '#444444')
const disney = platform(337, 'Disney+', '#1136BF')
const max = platform(1899, 'Max', '#7C3AED')
const movistar = platform(2241, 'Movistar+', '#0077A8', { regions: ['ES'] })
const filmin = platform(63, 'Filmin', '#008E95', { regions: ['ES'] })
const rakuten = platform(35, 'Rakuten TV', '', { regions: ['ES', 'GB', 'DE', 'IT', 'FR'] })
const skyShowtime = platform(1773, 'SkyShowtime', '', {
  regions: ['ES', 'NL', 'PL', 'DK', 'NO', 'SE', 'FI', 'PT'],
})

/** For phones and tablets. */
const phonePlatforms = [
  netflix,
  primeVideo,
  appleTv,
  disney,
  max,
  movistar,
  rakuten,
  filmin,
  skyShowtime,
] as const

const tvPlatforms = [netflix, { ...max, name: 'MAX' }, disney, primeVideo, appleTv, filmin, movistar] as const

/** The services offered on a home screen in this country, in order. */
export function platformsForRegion(home: 'phone' | 'tv', region: string): StreamingPlatform[] {
  const platforms = home === 'tv' ? tvPlatforms : phonePlatforms
  return platforms.filter(({ regions }) => regions.length === 0 || regions.includes(region))
}

export const providerIdForRegion = ({ id, idsByRegion }: StreamingPlatform, region: string): number =>
  idsByRegion[region] ?? id

/**
 * The colour of a TV platform whose first word is in this name: "Amazon Prime Video" gets the colour of "Prime Video".
 * Any other service is grey, even "Disney Plus", because its platform is called "Disney+".
 */
export function platformColorOf(providerName: string): string {
  const name = providerName.toLowerCase()
  const known = tvPlatforms.find(platform => name.includes(platform.name.toLowerCase().split(' ')[0]!))
  return known?.color ?? '#333333'
}
