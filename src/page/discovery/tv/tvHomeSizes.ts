export interface TvHomeSizes {
  /** Height of the featured title. */
  hero: number
  /** Card width in the row of titles to resume. */
  begun: number
  /** Card width in the row of recommended titles. */
  pick: number
  /** Card width in the rows of new titles. */
  news: number
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

export function tvHomeSizes({ width, height }: { width: number; height: number }): TvHomeSizes {
  const tabBar = width >= 1920 ? 72 : 64
  const edge = clamp(0.015 * height, 8, 20)
  return {
    hero: clamp((height - tabBar - 2 * edge) * 0.25, 220, 300),
    begun: clamp(0.065 * width, 100, 132),
    pick: clamp(0.078 * width, 120, 160),
    news: clamp(0.065 * width, 100, 136),
  }
}
