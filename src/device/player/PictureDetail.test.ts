import { expect, test } from 'vitest'
import { PictureDetail } from './PictureDetail'

const full = { width: 3840, height: 2160 }

test('a slow machine gets as many pixels as it can handle, and all of them when it is fast enough again', () => {
  const detail = new PictureDetail()
  const widthAfter = (seconds: number, mostPixels: number) => {
    for (let picture = 0; picture < seconds * 25; picture++) {
      const { width, height } = detail.reduced(full)
      detail.count(width * height > mostPixels && picture % 4 === 0)
    }
    return detail.reduced(full).width
  }
  expect(widthAfter(10, 1920 * 1080)).toBe(1920)
  expect(widthAfter(10, 0)).toBe(1280)
  expect(widthAfter(200, Number.POSITIVE_INFINITY)).toBe(3840)
})

test('losing pictures for a second, as at the start of a film, costs no pixels', () => {
  const detail = new PictureDetail()
  for (let picture = 0; picture < 250; picture++) detail.count(picture % 100 < 20)
  expect(detail.reduced(full)).toEqual(full)
})

test.each([16, 20, 60])(
  'a machine that is busy for two seconds out of every %i gets all pixels back after ten seconds, each time',
  period => {
    const detail = new PictureDetail()
    for (let turn = 0; turn < 10; turn++) {
      let secondsWithLess = 0
      for (let second = 0; second < period; second++) {
        for (let picture = 0; picture < 25; picture++) detail.count(second < 2)
        if (detail.reduced(full).width < full.width) secondsWithLess++
      }
      expect(secondsWithLess).toBe(10)
    }
  },
)

test('attempts with more pixels become rarer while they fail, and single lost pictures change nothing', () => {
  const detail = new PictureDetail()
  let lost = 0
  for (let picture = 0; picture < 25 * 600; picture++) {
    const isLost = detail.reduced(full).width > 2800 && picture % 2 === 0
    if (isLost) lost++
    detail.count(isLost || picture % 50 === 0)
  }
  expect(lost).toBeLessThan(100)
})
