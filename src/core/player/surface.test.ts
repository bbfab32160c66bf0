import { expect, test } from 'vitest'
import { frameSizeFor } from './surface'

test.each([
  ['fits into a preview', { width: 640, height: 540, cover: false }, { width: 640, height: 360 }],
  ['covers a phone', { width: 786, height: 1080, cover: true }, { width: 1920, height: 1080 }],
  ['is never enlarged', { width: 3840, height: 2160, cover: true }, { width: 1920, height: 1080 }],
  [
    'exists even for a surface without height',
    { width: 640, height: 0, cover: false },
    { width: 2, height: 2 },
  ],
])('the picture %s', (_how, surface, expected) => {
  expect(frameSizeFor({ width: 1920, height: 1080 }, surface)).toEqual(expected)
})
