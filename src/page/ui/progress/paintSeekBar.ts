interface SeekBarLook {
  progress: number
  thumbScale: number
  trackThickness: number
  accent: string
}

/** Kept free at each end, so that the thumb fits. */
export const seekBarInset = 7

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/** The track, the played part in three layers of light, and the thumb at its end. */
export function paintSeekBar(
  context: CanvasRenderingContext2D,
  { width, height }: { width: number; height: number },
  look: SeekBarLook,
): void {
  const length = width - 2 * seekBarInset
  if (length <= 0) return
  const { accent } = look
  const progress = clamp(look.progress, 0, 1)
  const thickness = clamp(look.trackThickness, 1, 8)
  const radius = 7 * clamp(look.thumbScale, 0.5, 2)
  const y = height / 2
  const end = seekBarInset + length * progress

  const line = (to: number, lineWidth: number, style: string | CanvasGradient, blur = 0) => {
    context.filter = blur ? `blur(${blur}px)` : 'none'
    context.strokeStyle = style
    context.lineWidth = lineWidth
    context.beginPath()
    context.moveTo(seekBarInset, y)
    context.lineTo(to, y)
    context.stroke()
  }
  const disc = (r: number, style: string | CanvasGradient, blur = 0) => {
    context.filter = blur ? `blur(${blur}px)` : 'none'
    context.fillStyle = style
    context.beginPath()
    context.arc(end, y, r, 0, 2 * Math.PI)
    context.fill()
  }
  const share = (percent: number) => `color-mix(in srgb, ${accent} ${percent}%, transparent)`

  line(width - seekBarInset, thickness, 'rgb(255 255 255 / 20%)')
  if (progress > 0.0001) {
    const played = context.createLinearGradient(seekBarInset, 0, end, 0)
    played.addColorStop(0, '#fff4d6')
    played.addColorStop(0.35, '#e7d29a')
    played.addColorStop(0.7, accent)
    played.addColorStop(1, '#b8941f')
    line(end, thickness + 4, played, 8)
    line(end, thickness + 2, played, 4)
    line(end, thickness, played)
  }

  context.shadowColor = 'rgb(0 0 0 / 60%)'
  context.shadowBlur = 5
  context.shadowOffsetY = 2
  disc(radius, '#000')
  context.shadowColor = 'transparent'
  disc(radius + 3, share(40), 6)
  disc(radius + 1.5, share(60), 3)
  const thumb = context.createRadialGradient(end, y, 0, end, y, radius)
  thumb.addColorStop(0.3, '#fff4d6')
  thumb.addColorStop(1, accent)
  disc(radius, thumb)
  context.strokeStyle = 'rgb(255 255 255 / 95%)'
  context.lineWidth = 1.5
  context.stroke()
}
