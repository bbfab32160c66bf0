/** 950, 12K, 1.2M */
export function formatCompactCount(count: number): string {
  // `toFixed(1)` keeps a trailing zero: 2,000,000 gives "2.0M".
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`
  if (count < 1_000) return String(count)
  return `${(count / 1_000).toFixed(0)}K`
}
