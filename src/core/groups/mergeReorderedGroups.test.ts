import { expect, test } from 'vitest'
import { mergeReorderedGroups } from './mergeReorderedGroups'

test.each([
  ['a hidden group stays behind the block', 'ABCD', 'DAC', 'DACB'],
  ['a hidden group before it stays first', 'BACD', 'DAC', 'BDAC'],
  ['nothing hidden', 'ABC', 'CAB', 'CAB'],
  ['nothing visible', 'ABC', '', 'ABC'],
  ['a new group', 'AB', 'C', 'ABC'],
])('%s', (_, full, reordered, merged) => {
  expect(mergeReorderedGroups([...full], [...reordered]).join('')).toBe(merged)
})
