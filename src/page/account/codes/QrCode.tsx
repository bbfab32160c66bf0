import { useMemo } from 'react'
import { qrOutline } from '../../../core/qrCode'

/** Black on white, for any camera. The parent provides the white background and margin. */
export const QrCode = ({ text }: { text: string }) => {
  const { size, path } = useMemo(() => qrOutline(text), [text])
  return (
    <svg viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" role="img" aria-label="Código QR">
      <path d={path} fill="#000" />
    </svg>
  )
}
