/** Times may be in any unit. If `stop` isn't after `start`, the end is unknown. */
interface Timed {
  title: string
  start: number
  stop: number
}

/**
 * Returns the programmes in order, with only one on at a time. Merged guides may list a programme twice, or add one for
 * the whole day, so each lasts only until the next. If several start together, the shortest one with a title is used. A
 * programme without an end time lasts at most `longest`.
 */
export function oneAtATime<Programme extends Timed>(programmes: Programme[], longest: number): Programme[] {
  const endOf = ({ start, stop }: Timed) => (stop > start ? stop : start + longest)
  const isUntitled = ({ title }: Timed) => Number(!title.trim())
  programmes.sort((a, b) => a.start - b.start || isUntitled(a) - isUntitled(b) || endOf(a) - endOf(b))
  const shown: Programme[] = []
  for (const programme of programmes) {
    const before = shown.at(-1)
    // If the same title starts again in the first half of a programme, it is a duplicate from another guide; later, it
    // is the next episode.
    const isTold = before?.title === programme.title && programme.start < (before.start + before.stop) / 2
    if (!isTold && before?.start !== programme.start) shown.push(programme)
  }
  for (const [i, programme] of shown.entries())
    programme.stop = Math.min(endOf(programme), shown[i + 1]?.start ?? Number.POSITIVE_INFINITY)
  return shown
}
