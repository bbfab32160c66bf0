/** HDR films are graded for screens with this peak brightness. */
const peakNits = 1000
/** The brightness of white paper in an HDR film, and of white on an ordinary screen. */
const whiteNits = 203

/** Converts a signal into light, as a share of the peak. The keys are the engine's names for the signal's curve. */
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
 * Filters that show pictures for bright screens (HDR) on an ordinary one: the media engine would show everything above
 * 100 nits as white. They convert the signal into light, its colours into those of the screen, and the light back into
 * a signal, with the brightest parts compressed. Undefined if none are needed.
 */
export function toneMapping(curve: string): string | undefined {
  const light = lightOf[curve]
  if (!light) return
  const steps = [
    // Above this size, filtering a picture would cost more than decoding it.
    "scale=w='min(1920,iw)':h=-2:flags=bilinear",
    'format=gbrp16',
    curveThrough(evenly, light),
    'colorchannelmixer=1.6605:-0.5876:-0.0728:0:-0.1246:1.1329:-0.0083:0:-0.0182:-0.1006:1.1187',
    curveThrough(denseInTheDark, share => pressed((share * peakNits) / whiteNits) ** (1 / 2.2)),
    // Converts back to the usual format of films, which is the fastest to draw.
    'scale=out_color_matrix=bt709:out_range=tv',
    'format=yuv420p',
    'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv',
  ]
  return `lavfi=[${steps.join(',')}]`
}

/** Up to here, the brightness stays the same; everything above is compressed into the range up to white. */
const knee = 0.7

/** Compresses light above the knee: the curve continues smoothly from there and reaches 1 at the peak. */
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
  // Two points mustn't fall on the same pixel value.
  const apart = shares.filter(share => share === 0 || share > 2 / 65_535)
  const value = (share: number) => Math.min(1, valueAt(share))
  return `curves=all='${apart.map(share => `${share.toFixed(7)}/${value(share).toFixed(7)}`).join(' ')}'`
}
