/** A colour scheme of the player. The preference stores its name. */
export type AppColorPreset =
  'quorClassic' | 'quorAmber' | 'platinumNoir' | 'emeraldNight' | 'crimsonDark' | 'sapphireNight' | 'roseQuor'

export interface Palette {
  /** Shown in the settings, the same in every language. */
  label: string
  /** For selected and playing items, progress, and main buttons. */
  accent: string
  accentLight: string
  /** Gradient of metallic lettering, from left to right. */
  ramp: [string, string, string, string, string, string]
  /** Background of the screens, from top to bottom. The first colour is also the plain background of pages. */
  background: [string, string, string]
}

/** In the order shown in the settings. */
export const palettes: Record<AppColorPreset, Palette> = {
  quorClassic: {
    label: 'Quor Classic',
    accent: '#C4A24A',
    accentLight: '#FFE9A8',
    ramp: ['#5C4A28', '#8A7238', '#C9A84F', '#FFECBF', '#B8944A', '#6E5A30'],
    background: ['#080808', '#13110C', '#080808'],
  },
  quorAmber: {
    label: 'Quor Amber',
    accent: '#D8A133',
    accentLight: '#FFE1A3',
    ramp: ['#6A441D', '#A06A26', '#D89A30', '#FFE2A2', '#C7852A', '#714A1D'],
    background: ['#0D0A05', '#211508', '#0D0A05'],
  },
  platinumNoir: {
    label: 'Platinum Noir',
    accent: '#BFC5D2',
    accentLight: '#E5E9F1',
    ramp: ['#4A5160', '#727A8D', '#BFC5D2', '#E7EDF8', '#A6AEBC', '#5A6272'],
    background: ['#06080D', '#10161F', '#06080D'],
  },
  emeraldNight: {
    label: 'Emerald Night',
    accent: '#47B08A',
    accentLight: '#A5F0D4',
    ramp: ['#224A3D', '#2F7C65', '#48AF8A', '#A6F0D7', '#3B9878', '#275345'],
    background: ['#040C09', '#0A2018', '#040C09'],
  },
  crimsonDark: {
    label: 'Crimson Dark',
    accent: '#C0445A',
    accentLight: '#F4A0B0',
    ramp: ['#5C1E2E', '#8B3040', '#C04458', '#F5A8B8', '#AA3850', '#6A2235'],
    background: ['#0C0507', '#200A10', '#0C0507'],
  },
  sapphireNight: {
    label: 'Sapphire Night',
    accent: '#4A8FD4',
    accentLight: '#9DCAFF',
    ramp: ['#1A3A60', '#2D6AAA', '#4A90D4', '#9ECEFF', '#3A7EC0', '#1E4875'],
    background: ['#04080F', '#0A1428', '#04080F'],
  },
  roseQuor: {
    label: 'Rose Quor',
    accent: '#C48B8B',
    accentLight: '#F5C5C5',
    ramp: ['#5E3030', '#9A6060', '#C48A8A', '#F6C8C8', '#B07878', '#6E3C3C'],
    background: ['#0C0708', '#1E1010', '#0C0708'],
  },
}

export const colorPresets = Object.keys(palettes) as AppColorPreset[]

const channels = (color: string) => [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16))
const redGreenBlue = (color: string) => channels(color).join(' ')

/** Perceived brightness, from 0 to 1. */
function luminance(color: string): number {
  const [red, green, blue] = channels(color).map(value => {
    const share = value / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function withWhite(color: string, share: number): string {
  const mixed = channels(color).map(value => Math.round(value + (255 - value) * share))
  return `#${mixed.map(value => value.toString(16).padStart(2, '0')).join('')}`
}

/** Adds just enough white for the colour to reach the luminance `light` when drawn with this opacity. */
function withLight(light: number, color: string, opacity = 1): string {
  let brighter = color
  for (let share = 0.02; luminance(brighter) * opacity ** 2.2 < light; share += 0.02)
    brighter = withWhite(color, share)
  return brighter
}

/** Minimum luminance of text: a contrast of 4.5 to 1 with its background, even on a card tinted with the accent. */
const darkestText = 4.5 * (0.015 + 0.05) - 0.05

/**
 * Returns the colour if it is readable on the player's dark surfaces, otherwise a version with just enough white.
 * `opacity` is the lowest opacity at which the text is drawn.
 */
export const readable = (color: string, opacity?: number): string => withLight(darkestText, color, opacity)

/**
 * Returns the colour if black text is readable on it, otherwise a version with just enough white. With 0.179, the
 * contrast is (0.179 + 0.05) / 0.05, or 4.6 to 1.
 */
const underText = (color: string): string => withLight(0.179, color)

/** The custom properties that pass a palette to the styles; described in `theme.css`. */
function paletteProperties({ accent, accentLight, ramp, background }: Palette) {
  const stops = [0, 18, 38, 52, 78, 100]
  return {
    '--accent': accent,
    '--accent-rgb': redGreenBlue(accent),
    '--accent-fill': underText(accent),
    '--accent-text': readable(accent),
    '--accent-text-rgb': redGreenBlue(readable(accent, 0.75)),
    '--accent-light': accentLight,
    '--ramp': `linear-gradient(100deg, ${ramp.map((color, i) => `${color} ${stops[i]}%`).join(', ')})`,
    '--background': background[0],
    '--background-middle': background[1],
  }
}

export function paintPalette(palette: Palette, root: HTMLElement = document.documentElement) {
  for (const [name, value] of Object.entries(paletteProperties(palette))) root.style.setProperty(name, value)
}
