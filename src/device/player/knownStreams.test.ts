import { expect, test } from 'vitest'
import { KnownStreams } from './knownStreams'

test.each([
  ['http://tv.example:8080/live/@7:user/@7:password/2?x=1.ts', true],
  ['http://tv.example:8080/live/@7:user/@7:password/2.ts', false],
  ['http://other.example/live/@7:user/@7:password/2', false],
  ['http://other.example/live/2.M3U8?token=5', true],
])('recognises a list by what another address of its server returned: %s', (url, isList) => {
  const streams = new KnownStreams()
  streams.addList('http://tv.example:8080/live/@7:user/@7:password/1')
  expect(streams.isList(url)).toBe(isList)
})
