/** A vote out of ten as screens show it, "7.3" or "8"; nothing where nobody has voted. */
export function ratingText(vote: string | number | undefined): string | undefined {
  const value = typeof vote === 'string' ? Number(vote.trim().replace(',', '.')) : (vote ?? 0)
  const rounded = Math.round(value * 10) / 10
  return rounded > 0 && rounded <= 10 ? String(rounded) : undefined
}
