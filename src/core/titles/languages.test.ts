import { expect, test } from 'vitest'
import { otherLanguagesLast } from './languages'

const copy = (name: string, categoryName: string) => ({ name, categoryName })
const french = copy('FR - Avatar (2009) 4K', 'FR | 4K UHD')
const english = copy('Avatar (2009) 1080p', 'UK | Movies')
const spanish = copy('Avatar CASTELLANO', 'VOD')
const unknown = copy('Avatar', 'Action')
const copies = [french, english, spanish, unknown]

test.each([
  ['the viewer’s language', 'en-GB', undefined, [english, unknown, french, spanish]],
  ['labels such as “CASTELLANO”', 'es-ES', undefined, [spanish, unknown, french, english]],
  ['the viewer’s country', 'it-FR', undefined, [french, unknown, english, spanish]],
  ['the language of the chosen copy', 'en-GB', french, [french, unknown, english, spanish]],
  [
    'its language under another label',
    'fr',
    copy('ES - Avatar', 'Cine'),
    [spanish, unknown, french, english],
  ],
  [
    'the viewer’s language, if the chosen copy states none',
    'en',
    unknown,
    [english, unknown, french, spanish],
  ],
])('copies in other languages come last: %s', (_, locale, like, sorted) => {
  expect(otherLanguagesLast(copies, locale, like)).toEqual(sorted)
})
