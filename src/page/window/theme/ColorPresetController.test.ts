import { autorun } from 'mobx'
import { expect, test } from 'vitest'
import { memoryPreferences } from '../../../core/preferences'
import { ColorPresetController } from './ColorPresetController'
import { type Palette, palettes, readable } from './presets'

function controllerWith(stored?: string) {
  const preferences = memoryPreferences(stored === undefined ? {} : { app_color_preset_v1: stored })
  const painted: string[] = []
  const controller = new ColorPresetController(preferences, (palette: Palette) =>
    painted.push(palette.accent),
  )
  return { controller, painted, preferences }
}

test.each([
  [undefined, 'quorClassic', '#C4A24A', '#080808'],
  ['sapphireNight', 'sapphireNight', '#4A8FD4', '#04080F'],
  ['neonParty', 'quorClassic', '#C4A24A', '#080808'],
  ['toString', 'quorClassic', '#C4A24A', '#080808'],
])('a stored preset %s starts as %s', async (stored, preset, accent, base) => {
  const { controller, painted } = controllerWith(stored)
  await controller.load()
  expect([controller.preset, controller.palette.background[0], painted]).toEqual([preset, base, [accent]])
})

test('applies a new preset immediately and reports it once stored; selecting the active one changes nothing', async () => {
  const { controller, painted, preferences } = controllerWith()
  const told: string[] = []
  const stop = autorun(() => told.push(controller.preset))

  const stored = controller.setColorPreset('emeraldNight')
  expect([painted, told]).toEqual([['#47B08A'], ['quorClassic']])
  await stored
  expect([preferences.get('app_color_preset_v1'), told]).toEqual([
    'emeraldNight',
    ['quorClassic', 'emeraldNight'],
  ])

  preferences.set = () => Promise.reject(new Error('written again'))
  await controller.setColorPreset('emeraldNight')
  expect(told).toHaveLength(2)
  stop()
})

test('text in the accent colour is readable in every preset', () => {
  const light = (color: string) => {
    const [r, g, b] = [1, 3, 5].map(at => (Number.parseInt(color.slice(at, at + 2), 16) / 255) ** 2.2)
    return 0.2126 * r! + 0.7152 * g! + 0.0722 * b! + 0.05
  }
  for (const { accent, background } of Object.values(palettes)) {
    expect(light(readable(accent)) / light(background[1])).toBeGreaterThan(4.5)
  }
  expect(readable(palettes.quorClassic.accent)).toBe(palettes.quorClassic.accent)
})
