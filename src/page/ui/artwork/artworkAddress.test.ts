/*
 * Reads the parameters back from the finished address to check the escaping and the choice of
 * width.
 */
import { expect, test } from 'vitest'
import { artworkAddress } from './artworkAddress'

/**
 * The address is relative, so `URL` needs a base; its host doesn't matter.
 */
const widthOf = (address: string) => Number(new URL(address, 'http://device').searchParams.get('width'))

test('passes the whole address of a picture to the device', () => {
  const src = 'http://lists.example/@7:user/@7:password/logo one.png?a=1&b=2#top'
  expect(new URL(artworkAddress(src, 100), 'http://device').searchParams.get('url')).toBe(src)
})

// For 900 with a limit of 520, the next step is 560, which the limit cuts to 520.
test.each([
  ['a tile gets the next width up', 171, undefined, 240],
  ['no wider than allowed, even on a sharp screen', 900, 400, 400],
  ['an odd limit is kept', 900, 520, 520],
  ['a hidden element gets a medium width', 0, undefined, 560],
  ['a huge screen gets the widest', 5000, undefined, 2560],
])('%s', (_, shown, widest, width) => {
  expect(widthOf(artworkAddress('http://x/y.png', shown, widest))).toBe(width)
})
