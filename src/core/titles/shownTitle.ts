import type { StreamItem } from '../catalog'
import { isVersionLabel } from './nameLabels'
import { type NameReading, readName } from './readName'

const shown = ({ title, episodeText }: NameReading): string =>
  [title, episodeText].filter(Boolean).join(' ') || 'Sin título'

/** The name of a film or series as a person would write it: "Órbita baja" for "ES - Órbita baja (2025)". */
export const shownTitle = (name: string): string => shown(readName(name))

/** Where all versions of a title stand side by side, their quality tells them apart: "Órbita baja 4K". */
export function versionTitle(name: string): string {
  const reading = readName(name)
  const words = reading.labels.flatMap(label => label.split(/[\s/-]+/)).filter(isVersionLabel)
  return [shown(reading), ...new Set(words)].join(' ')
}

/** Channels keep theirs: it tells them apart. One without a name has the number in its address. */
export function shownName({
  type,
  name,
  url = '',
}: Pick<StreamItem, 'type' | 'name'> & { url?: string }): string {
  if (type !== 'live') return shownTitle(name)
  return name.trim() ? name : `Canal ${/(\d+)(?:\.\w+)?$/.exec(url)?.[1] ?? ''}`.trim()
}
