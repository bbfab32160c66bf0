/*
 * Holds the sample titles and channels that the gallery's sections display, plus a builder for
 * variants of one title. The image paths are made from short file names.
 */
import type { StreamItem } from '../../core/catalog'

/**
 * Only the two fields that the samples fill in; other stream fields have to be added by the
 * section that needs them.
 */
type Sample = Pick<StreamItem, 'name' | 'logo'>

const poster = (name: string, file: string): Sample => ({ name, logo: `posters/${file}.jpg` })
const channel = (name: string, file: string): Sample => ({ name, logo: `channels/${file}.png` })

/**
 * The folder in `logo` tells films from channels, and `Catalog` filters by it. The two null logos
 * stand for items without a picture. `satisfies` checks the entries but keeps their exact keys, so
 * a misspelt `samples.marea` does not compile.
 */
export const samples = {
  marea: poster('Marea de abril', 'marea'),
  relojero: poster('El relojero de Umbría', 'relojero'),
  vertigo: poster('Sal y vértigo', 'vertigo'),
  viento: poster('Donde duerme el viento', 'viento'),
  ceniza: poster('Puerto Ceniza · T2 E4', 'ceniza'),
  orbita: poster('Órbita baja', 'orbita'),
  martes: { name: 'Ciudad sin martes', logo: null },
  mirador: channel('Mirador HD', 'mirador'),
  kanto: channel('Kanto', 'kanto'),
  telon: channel('Telón', 'telon'),
  tramo: channel('Tramo 7', 'tramo'),
  regional: { name: 'Canal Regional 3', logo: null },
} satisfies Record<string, Sample>

/** One of several streams of a title. */
export const version = (
  id: number,
  qualityTag: string | null,
  languageTag: string | null,
  categoryName: string,
) => ({ id, qualityTag, languageTag, categoryName, resolution: null }) as StreamItem
