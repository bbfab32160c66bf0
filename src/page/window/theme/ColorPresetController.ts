import { createAtom } from 'mobx'
import { type Preferences, textPreference } from '../../../core/preferences'
import { type AppColorPreset, type Palette, paintPalette, palettes } from './presets'

const presetKey = 'app_color_preset_v1'

/**
 * The chosen colour preset. The styles use its colours immediately, without re-rendering any component. Observers are
 * notified only once the preset is stored.
 */
export class ColorPresetController {
  #preset: AppColorPreset = 'quorClassic'
  readonly #changed = createAtom('ColorPresetController.preset')

  constructor(
    private readonly preferences: Preferences,
    private readonly paint: (palette: Palette) => void = palette => paintPalette(palette),
  ) {}

  get preset(): AppColorPreset {
    this.#changed.reportObserved()
    return this.#preset
  }

  get palette(): Palette {
    return palettes[this.preset]
  }

  async load() {
    const stored = textPreference(this.preferences, presetKey)
    if (stored !== undefined) this.#preset = isPreset(stored) ? stored : 'quorClassic'
    this.paint(palettes[this.#preset])
    this.#changed.reportChanged()
  }

  async setColorPreset(preset: AppColorPreset) {
    if (preset === this.#preset) return
    this.#preset = preset
    this.paint(palettes[preset])
    await this.preferences.set(presetKey, preset)
    this.#changed.reportChanged()
  }
}

const isPreset = (name: string): name is AppColorPreset => Object.hasOwn(palettes, name)
