import { create } from 'qrcode'

/** A QR code as an SVG path that fills its dark squares, and its width in squares, which is the size of the SVG. */
export function qrOutline(text: string): { size: number; path: string } {
  const { size, data } = create(text, { errorCorrectionLevel: 'L' }).modules
  let path = ''
  for (let index = 0; index < data.length; index++) {
    if (!data[index]) continue
    const start = index
    while (data[index + 1] && (index + 1) % size) index++
    const width = index - start + 1
    path += `M${start % size} ${Math.floor(start / size)}h${width}v1h-${width}z`
  }
  return { size, path }
}
