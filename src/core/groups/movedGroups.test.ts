import { expect, test } from 'vitest'
import type { StreamType } from '../catalog'
import { movedGroups } from './movedGroups'

const channelGroups = (...names: string[]) =>
  new Map(names.map(name => [name, ['live'] satisfies StreamType[]]))

test('“Canal” and “Canal+” aren’t confused when only the symbols in group names change', () => {
  const moved = movedGroups(
    channelGroups('FR| Canal', 'FR| Canal+', 'FR| Info'),
    channelGroups('FR ★ Canal', 'FR ★ Canal+', 'FR ★ Info'),
  )
  expect(moved.map(({ name, newName }) => [name, newName])).toEqual([
    ['FR| Canal', 'FR ★ Canal'],
    ['FR| Canal+', 'FR ★ Canal+'],
    ['FR| Info', 'FR ★ Info'],
  ])
})
