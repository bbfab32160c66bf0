import { expect, test } from 'vitest'
import { type FormPlace, type ListPlace, nextFormPlace, nextListPlace } from './managerMoves'

/** Where repeating an arrow leads, step by step, until the default movement takes over. */
function walk<Place>(from: Place, next: (place: Place) => Place | undefined): Place[] {
  const places = [from]
  for (let place = next(from); place !== undefined; place = next(place)) places.push(place)
  return places
}

test.each([
  [0, false, true, ['receive', 'manual', 'explore'], ['explore', 'manual', 'receive']],
  [0, false, false, ['manual', 'explore'], ['explore', 'manual']],
  [3, false, true, ['receive', 'manual', 'toggle', 'explore'], ['explore', 'toggle', 'manual', 'receive']],
  [
    1,
    true,
    true,
    ['receive', 'manual', 'toggle', 0, 'explore'],
    ['explore', 0, 'toggle', 'manual', 'receive'],
  ],
  [2, true, false, ['manual', 'toggle', 0, 1, 'explore'], ['explore', 1, 0, 'toggle', 'manual']],
])('%i lists, open %s, from a phone %s', (entryCount, expanded, canReceive, down, up) => {
  const shown = { entryCount, expanded, canReceive }
  expect(walk(down[0] as ListPlace, place => nextListPlace(place, 'down', shown))).toEqual(down)
  expect(walk(up[0] as ListPlace, place => nextListPlace(place, 'up', shown))).toEqual(up)
})

test.each<[boolean, boolean, FormPlace[]]>([
  [true, false, ['back', 'name', 'm3u', 'url', 'formExplore', 'save']],
  [
    false,
    true,
    ['back', 'name', 'm3u', 'server', 'user', 'password', 'accept', 'commitment', 'formExplore', 'save'],
  ],
])('moves through the form from top to bottom and back, M3U %s', (isM3u, asksForAcceptance, places) => {
  const shown = { isM3u, asksForAcceptance, hasBackButton: true }
  expect(walk<FormPlace>('back', place => nextFormPlace(place, 'down', shown))).toEqual(places)
  expect(walk<FormPlace>('save', place => nextFormPlace(place, 'up', shown))).toEqual(places.toReversed())
  expect(nextFormPlace('name', 'up', { ...shown, hasBackButton: false })).toBeUndefined()
})
