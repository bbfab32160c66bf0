/** What an import has read about an item's quality. */
export interface QualityTexts {
  qualityTag?: string | null
  resolution?: string | null
}

// In order of priority: a name with several labels gets the first.
const qualityPatterns = (
  [
    ['1080p', String.raw`1080\s*P`],
    ['720p', String.raw`720\s*P`],
    ['4K', String.raw`\b4\s*K\b`],
    ['UHD', String.raw`\bUHD\b`],
    ['FHD', String.raw`\bFHD\b`],
    ['HEVC', String.raw`\bHEVC\b`],
    ['RAW', String.raw`\bRAW\b`],
    ['HD', '(?<![A-Z0-9])HD(?![A-Z])'],
    ['SD', '(?<![A-Z0-9])SD(?![A-Z])'],
  ] as const
).map(([label, source]) => ({ label, source, pattern: new RegExp(source, 'i') }))

// A quick check first: most names in a large list have no label.
const anyQuality = new RegExp(qualityPatterns.map(({ source }) => source).join('|'), 'i')

export const qualityLabelPatterns = qualityPatterns.map(({ source }) => new RegExp(source, 'gi'))

const labelRanks = new Map([
  ['4K', 100],
  ['UHD', 98],
  ['1080p', 85],
  ['FHD', 82],
  ['720p', 65],
  ['HD', 62],
  ['HEVC', 58],
  ['RAW', 50],
  ['SD', 30],
])

/** The quality label written in a name, as in "4K" or "1080p". */
export function detectQualityLabel(text: string): string | null {
  if (!anyQuality.test(text)) return null
  return qualityPatterns.find(({ pattern }) => pattern.test(text))?.label ?? null
}

/** The resolution that a name promises: "4K", "FHD", "HD", "SD", or any other label as it is. */
export function normalizeQualityTag(text: string): string | null {
  const label = detectQualityLabel(text)
  switch (label) {
    case '4K':
    case 'UHD':
      return '4K'
    case '1080p':
    case 'FHD':
      return 'FHD'
    case '720p':
    case 'HD':
      return 'HD'
    case null:
      return resolutionByNumber(text.toUpperCase())
    default:
      return label
  }
}

function resolutionByNumber(text: string): string | null {
  if (text.includes('2160')) return '4K'
  if (text.includes('FULL HD')) return 'FHD'
  return text.includes('480') || text.includes('360') ? 'SD' : null
}

/** Higher is better. */
export function qualityRank(tag: string | null | undefined): number {
  return tag ? (labelRanks.get(tag) ?? 15) : 0
}

function itemQualityRank(item: QualityTexts): number {
  return qualityRank(item.qualityTag) || qualityRank(item.resolution)
}

/** For `sort`: best quality first, then the highest bit rate. */
export function compareByQualityRank(
  a: QualityTexts & { bitrate?: number | null },
  b: QualityTexts & { bitrate?: number | null },
): number {
  return itemQualityRank(b) - itemQualityRank(a) || (b.bitrate ?? 0) - (a.bitrate ?? 0)
}

/**
 * Scores an item's quality by its tags or name, for choosing among equally good matches. Unlike with `qualityRank`,
 * "4K" and "UHD" score the same, and so do "1080p" and "FHD".
 */
export function qualityScore(item: QualityTexts & { name: string }): number {
  const tags = `${item.qualityTag ?? ''} ${item.resolution ?? ''}`.toUpperCase()
  const name = item.name.toUpperCase()
  const has = (text: string, ...marks: string[]) => marks.some(mark => text.includes(mark))
  if (has(tags, '4K', 'UHD', '2160') || has(name, '4K', 'UHD')) return 100
  if (has(tags, '1080', 'FHD') || has(name, '1080', 'FHD')) return 80
  if (has(tags, '720') || has(name, '720')) return 60
  if (has(tags, 'HD')) return 55
  if (has(tags, '480', 'SD', '360') || has(name, '480')) return 40
  return 25
}

/** The quality shown on each version when the user can choose between several; "Auto" if it is unknown. */
export function versionQualityLabel(item: QualityTexts): string {
  return item.qualityTag?.trim() || item.resolution?.trim() || 'Auto'
}

/** Whether the tag, resolution or name promises UHD, which some TVs can't play smoothly. */
export function isUhdVersion(item: QualityTexts & { name: string }): boolean {
  const texts = `${item.qualityTag ?? ''} ${item.resolution ?? ''} ${item.name}`
  return /4K|UHD|2160/i.test(texts)
}
