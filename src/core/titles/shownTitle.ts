import type { StreamItem } from '../catalog'
import { collapseBlanks } from './clean'

/** Not "IT": the name of a film. */
const country =
  /^\s*[[(|]?\s*(?:ES|ESP|CAST|CAT|LAT|LATAM|MX|AR|EN|UK|US|FR|DE|PT|BR|NL|PL|RO|RU|TR|VOSE|4K|UHD|FHD|HD)\s*[\])]?\s*[-–|:]\s+/
const quality = /(?:\s+(?:4K|UHD|FHD|HDR(?:10\+?)?|HD|SD|(?:2160|1080|720|480)[pi]|HEVC))+(?=$|\s+—)/
const year = /\s*[([](?:19|20)\d{2}[)\]]/

/** The name of a film or series as a person would write it: "Órbita baja" for "ES - Órbita baja (2025)". */
export function shownTitle(name: string): string {
  return collapseBlanks(name.replace(country, '').replace(year, '').replace(quality, '')) || name.trim()
}

/** Where all versions of a title stand side by side, their quality tells them apart: "Órbita baja 4K". */
export function versionTitle(name: string): string {
  return collapseBlanks(name.replace(country, '').replace(year, '')) || name.trim()
}

/** Channels keep theirs: it tells them apart. */
export const shownName = ({ type, name }: Pick<StreamItem, 'type' | 'name'>): string =>
  type === 'live' ? name : shownTitle(name)
