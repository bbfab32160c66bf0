/** A rating out of ten as shown on screens, "7.3" or "8"; undefined if nobody has voted. */
export function ratingText(vote: string | number | undefined): string | undefined {
  const value = typeof vote === 'string' ? Number(vote.trim().replace(',', '.')) : (vote ?? 0)
  const rounded = Math.round(value * 10) / 10
  return rounded > 0 && rounded <= 10 ? String(rounded) : undefined
}
