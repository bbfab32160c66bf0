import { expect, test } from 'vitest'
import { normalizeTitleForMatch } from './match'

test.each([
  ['  Amélie (2001) ', 'amelie'],
  ['1999: Odisea_2150', 'odisea 2150'],
  ['El año 1850 — ¡ya!', 'el ano 1850 ya'],
  ['الهيبة (2017)', 'الهيبة'],
  ['( 1999 )', ''],
])('comparison key of "%s"', (title, key) => expect(normalizeTitleForMatch(title)).toBe(key))
