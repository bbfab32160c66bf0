import { expect, test } from 'vitest'
import { languageByName } from './languageByName'
import { trackLabel } from './tv/TrackChoice'

test.each([
  ['spa', 'Spanish'],
  ['en', 'English'],
  ['und', 'und'],
  ['Audio 2', 'Audio 2'],
  ['', ''],
])('a track called "%s" is shown as "%s"', (title, shown) => expect(languageByName(title)).toBe(shown))

test('a language is named once, beside what else the track is called', () => {
  expect(trackLabel({ title: 'Spanish', language: 'spa' })).toBe('Spanish')
  expect(trackLabel({ title: 'Comentario', language: 'eng' })).toBe('Comentario · English')
  expect(trackLabel({ title: ' ', language: '' })).toBe('Pista')
})
