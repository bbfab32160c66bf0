/** Films are graded for screens that reach this. */
const peakNits = 1000
/** A sheet of paper in such a film, and white on an ordinary screen. */
const whiteNits = 203

/** By the engine's name for the curve of a signal: its light, as a share of the peak. */
const lightOf: Record<string, (signal: number) => number> = {
  pq: signal => {
    const root = signal ** (1 / 78.84375)
    const light = Math.max(root - 0.8359375, 0) / (18.8515625 - 18.6875 * root)
    return (10_000 / peakNits) * light ** (1 / 0.1593017578125)
  },
  hlg: signal => {
    const scene =
      signal <= 0.5 ? signal ** 2 / 3 : (Math.exp((signal - 0.55991073) / 0.17883277) + 0.28466892) / 12
    return scene ** 1.2
  },
}

/**
 * Pictures made for bright screens (HDR), as an ordinary one shows them: the media engine would take everything above
 * 100 nits for white. A chain of filters turns the signal into light, its colours into those of the screen, and light
 * into a signal again, with the brightest parts pressed together. Undefined where none is needed.
 */
export function toneMapping(curve: string): string | undefined {
  const light = lightOf[curve]
  if (!light) return
  const steps = [
    // Beyond this size each picture would cost more than its decoding.
    "scale=w='min(1920,iw)':h=-2:flags=bilinear",
    'format=gbrp16',
    curveThrough(evenly, light),
    'colorchannelmixer=1.6605:-0.5876:-0.0728:0:-0.1246:1.1329:-0.0083:0:-0.0182:-0.1006:1.1187',
    curveThrough(denseInTheDark, share => pressed((share * peakNits) / whiteNits) ** (1 / 2.2)),
    // What every film has is drawn fastest.
    'scale=out_color_matrix=bt709:out_range=tv',
    'format=yuv420p',
    'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv',
  ]
  return `lavfi=[${steps.join(',')}]`
}

/** Up to here everything stays as bright as it is; the rest shares what is left up to white. */
const knee = 0.7

/** The curve leaves the knee without a bend and comes to 1 at the peak. */
function pressed(light: number): number {
  if (light <= knee) return light
  const peak = peakNits / whiteNits
  const a = (-(knee ** 2) * (peak - 1)) / (knee ** 2 - 2 * knee + peak)
  const b = (knee ** 2 - 2 * knee * peak + peak) / (peak - 1)
  return (((b + knee) ** 2 / (b - a)) * (light + a)) / (light + b)
}

const evenly = (share: number) => share
const denseInTheDark = (share: number) => share ** 3

const points = 64

function curveThrough(spread: (share: number) => number, valueAt: (share: number) => number): string {
  const shares = Array.from({ length: points + 1 }, (_, i) => spread(i / points))
  // Two points must not fall on one value of a pixel.
  const apart = shares.filter(share => share === 0 || share > 2 / 65_535)
  const value = (share: number) => Math.min(1, valueAt(share))
  return `curves=all='${apart.map(share => `${share.toFixed(7)}/${value(share).toFixed(7)}`).join(' ')}'`
}
