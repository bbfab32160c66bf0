import { create } from 'qrcode'

/** The width of a QR code in squares, and the outline of its dark ones for an SVG of that size. */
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
