import type { PointerEvent } from 'react'
import { expect, test } from 'vitest'
import { ZoneGesture } from './zoneGesture'

type Point = [x: number, y: number, atMs: number]

/** Simulates a finger that touches down at the first point and lifts at the last. */
function told(...points: Point[]) {
  const log: string[] = []
  const gesture = new ZoneGesture()
  gesture.handlers = {
    onTap: () => log.push('tap'),
    onVerticalDrag: down => log.push(`down ${down}`),
    onSwipe: speed => log.push(`swipe ${speed}`),
  }
  const currentTarget = { setPointerCapture() {} }
  const events = points.map(
    ([clientX, clientY, timeStamp]) =>
      ({
        button: 0,
        isPrimary: true,
        pointerId: 1,
        clientX,
        clientY,
        timeStamp,
        currentTarget,
      }) as unknown as PointerEvent<HTMLElement>,
  )
  gesture.onPointerDown(events[0]!)
  for (const event of events) gesture.onPointerMove(event)
  gesture.onPointerUp(events.at(-1)!)
  // Browsers send a click after each touch.
  gesture.onClick()
  // They also send one for a finger that touched down on a button which has disappeared since.
  gesture.onClick()
  return log
}

test('treats a finger that hardly moves as a tap', () => {
  expect(told([100, 100, 0], [104, 97, 80])).toEqual(['tap'])
})

test('reports vertical drags step by step, even if the finger then moves sideways', () => {
  expect(told([100, 100, 0], [102, 80, 20], [140, 60, 40], [140, 65, 60])).toEqual([
    'down -20',
    'down -20',
    'down 5',
  ])
})

test('measures the speed of a swipe at its end', () => {
  expect(told([300, 100, 0], [200, 100, 50], [100, 104, 100])).toEqual(['swipe -2000'])
  expect(told([300, 100, 0], [200, 100, 50], [100, 100, 100], [99, 100, 400])).toEqual(['swipe 0'])
})
