import { expect, test } from 'vitest'
import { type Box, type Direction, nearestBox } from './movement'

const box = (left: number, top: number, width = 100, height = 40): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})

/** A form: three rows on the left, a tall card on the right, a wide button below both. */
const form = {
  name: box(0, 0),
  address: box(0, 50),
  user: box(0, 100),
  card: box(200, 0, 100, 140),
  save: box(0, 200, 300),
}
type Place = keyof typeof form

test.each<[Place, Direction, Place | undefined]>([
  ['name', 'down', 'address'],
  ['address', 'right', 'card'],
  ['card', 'left', 'address'],
  ['user', 'down', 'save'],
  ['card', 'down', 'save'],
  ['save', 'up', 'user'],
  ['name', 'up', undefined],
  ['name', 'left', undefined],
  ['save', 'right', undefined],
])('from %s, %s leads to %s', (from, direction, to) => {
  const others = Object.entries(form).filter(([name]) => name !== from)
  const found = nearestBox(
    form[from],
    others.map(([, place]) => place),
    direction,
  )
  expect(others[found]?.[0]).toBe(to)
})

test('prefers a target straight ahead to a closer one at the side', () => {
  const aside = box(120, 45)
  const below = box(0, 300)
  expect(nearestBox(box(0, 0), [aside, below], 'down')).toBe(1)
})

test('finds a neighbour that the focused tile has grown over', () => {
  expect(nearestBox(box(-3, -3, 106, 46), [box(101, 0)], 'right')).toBe(0)
})
