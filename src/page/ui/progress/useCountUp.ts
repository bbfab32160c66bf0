import { useEffect, useRef, useState } from 'react'
import { type Curve, isMotionReduced, progressOn } from '../motion'

/** Returns a number that counts from the previous value to the new one, initially from 0. */
export function useCountUp(value: number, { ms, curve }: { ms: number; curve: Curve }): number {
  const [shown, show] = useState(0)
  const former = useRef(0)
  useEffect(() => {
    const start = former.current
    former.current = value
    if (isMotionReduced()) {
      show(value)
      return
    }
    const begin = performance.now()
    let frame = requestAnimationFrame(function count(now) {
      const part = progressOn(curve, (now - begin) / ms)
      show(Math.round(start + (value - start) * part))
      if (part < 1) frame = requestAnimationFrame(count)
    })
    return () => cancelAnimationFrame(frame)
  }, [value, ms, curve])
  return shown
}
