import { expect, test } from 'vitest'
import {
  type AdaptiveDeviceClass,
  formBaseTextSize,
  formTextSizeFor,
  isLargeTvScreen,
  resolveDeviceLayout,
  usesLandscapeLayout,
} from './DeviceLayout'

test.each<[number, number, boolean, AdaptiveDeviceClass, boolean, boolean]>([
  [393, 852, false, 'mobile', false, false],
  [852, 393, false, 'mobile', false, false],
  [600, 960, false, 'tabletPortrait', false, false],
  [960, 600, false, 'tabletLandscape', false, true],
  [800, 800, false, 'tabletPortrait', false, false],
  [1099, 720, false, 'tabletLandscape', false, true],
  [1100, 720, false, 'tabletLandscape', true, true],
  [800, 1280, false, 'tabletPortrait', false, false],
  [1024, 1366, false, 'tv', true, true],
  [960, 540, true, 'tabletLandscape', true, true],
  [0, 0, false, 'mobile', false, false],
])(
  '%i × %i, TV device %s: %s, TV layout %s, landscape %s',
  (width, height, tv, deviceClass, tvLayout, landscape) => {
    const layout = resolveDeviceLayout(width, height, tv)
    expect(layout).toEqual({ deviceClass, width, tvLayout })
    expect(usesLandscapeLayout(layout)).toBe(landscape)
  },
)

test.each([
  [1920, 1080, true, true, 19, 15],
  [1919, 1080, true, false, 17, 14],
  [2560, 1600, false, true, 19, 15],
  [2000, 500, false, false, 14, 12],
  [960, 600, false, false, 15, 12],
  [393, 852, false, false, 14, 12],
])('%i × %i, TV device %s: large %s, text %i, fields %i', (width, height, tv, large, text, field) => {
  const layout = resolveDeviceLayout(width, height, tv)
  expect([isLargeTvScreen(layout), formBaseTextSize(layout), formTextSizeFor(layout)]).toEqual([
    large,
    text,
    field,
  ])
})
