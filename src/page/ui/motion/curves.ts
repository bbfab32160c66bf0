/** The two control points (x1, y1, x2, y2) of a cubic Bézier curve from 0, 0 to 1, 1, as in CSS. */
export type Curve = readonly [number, number, number, number]

export const curves = {
  linear: [0, 0, 1, 1],
  /** Responds immediately and settles softly: for focus, press and growing elements. */
  easeOutCubic: [0.215, 0.61, 0.355, 1],
  easeOut: [0, 0, 0.58, 1],
  easeInOut: [0.42, 0, 0.58, 1],
} as const satisfies Record<string, Curve>

const sample = (a: number, b: number, t: number) =>
  3 * a * (1 - t) ** 2 * t + 3 * b * (1 - t) * t ** 2 + t ** 3

/** How far an animation has progressed (0 to 1) after this fraction of its duration (0 to 1). */
export function progressOn([x1, y1, x2, y2]: Curve, time: number): number {
  if (time <= 0) return 0
  if (time >= 1) return 1
  let low = 0
  let high = 1
  for (let i = 0; i < 20; i++) {
    const middle = (low + high) / 2
    if (sample(x1, x2, middle) < time) low = middle
    else high = middle
  }
  return sample(y1, y2, (low + high) / 2)
}

/** True if the system asks for reduced motion: fades remain, but nothing scales, slides, pulses or shimmers. */
export const isMotionReduced = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches
