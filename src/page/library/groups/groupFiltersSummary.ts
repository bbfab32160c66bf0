import type { GroupPatterns } from '../../../core/groups/prefixFilter'

const includedPatternLabel = (pattern: string) => `✓${pattern}`
const excludedPatternLabel = (pattern: string) => `¬${pattern}`

/** Summary for the TV, which marks only excluded patterns: "ES · MX · ¬XXX". */
export const groupFiltersSummary = ({ include, exclude }: GroupPatterns): string =>
  shortened([...include, ...exclude.map(excludedPatternLabel)], 3)

/** Summary for phones and tablets, which marks all patterns: "✓ES · ¬XXX". */
export const phoneGroupFiltersSummary = ({ include, exclude }: GroupPatterns): string =>
  shortened([...include.map(includedPatternLabel), ...exclude.map(excludedPatternLabel)], 2)

/** Joins the labels. If there are more than `most`, shows the first two and the number of the others: "ES · MX +3". */
function shortened(labels: string[], most: number): string {
  if (labels.length <= most) return labels.join(' · ')
  return `${labels.slice(0, 2).join(' · ')} +${labels.length - 2}`
}

/** Summary for the settings: the patterns if they are few and short, otherwise only their number. */
export function settingsGroupFiltersSummary({ include, exclude }: GroupPatterns): string {
  if (include.length + exclude.length === 0) return 'Sin filtros'
  const [included, excluded] = [include.join(', '), exclude.join(', ')]
  const isLong = include.length + exclude.length > 2 || included.length + excluded.length > 44
  const parts = isLong
    ? [include.length && `${include.length} incluir`, exclude.length && `${exclude.length} excluir`]
    : [included && `Incluir: ${included}`, excluded && `Excluir: ${excluded}`]
  return parts.filter(Boolean).join(' · ')
}

/** True if a filter only hides groups. Callers then show it in red, otherwise in green. */
export const onlyHidesGroups = ({ include, exclude }: GroupPatterns): boolean =>
  include.length === 0 && exclude.length > 0
