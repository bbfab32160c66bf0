import { expect, test } from 'vitest'
import { hasSoftAdultWord, isAdultByFlagAndText, isAdultByText } from './adult'

const texts = (name: string, categoryName = 'General', description?: string) => ({
  name,
  categoryName,
  description,
})

test.each([
  ['Películas +18', true],
  ['CINE 18+', true],
  ['|XXX| Canal 3', true],
  ['ES: ERÓTICA', true],
  ['Adultos (18 +)', true],
  ['Eróticas', true],
  ['EROTIK', true],
  ['🔞', true],
  ['Cine🔞Noche', true],
  ['18PLUS', true],
  ['FR | Adulte', true],
  ['18-25 años', true],
  ['ADULTOS+18', true],
  ['Cine+18', true],
  ['XXX18', true],
  ['XXXᴴᴰ', true],
  ['𝐀𝐃𝐔𝐋𝐓𝐎𝐒', true],
  ['𝐗𝐗𝐗ᴴᴰ', true],
  ['𝐄𝐑𝐎́𝐓𝐈𝐂𝐎', true],
  ['𝐄𝐑Ó𝐓𝐈𝐂𝐎', true],
  ['Cine ⁺¹⁸', true],
  ['Canal 180', false],
  ['Dark S01E17+18', false],
  ['Dark S01 EP 18', false],
  ['Dark Cap. 18 HD', false],
  ['Dark Cap. 18 +18', true],
  ['Girls EP 18+', true],
  ['18:00 Getafe - Betis', false],
  ['Getafe - Betis 18:30h', false],
  ['+18:30', true],
  ['18.01 Girls', true],
  ['F18 Hornet', false],
  ['Sexo en Nueva York', false],
  ['Adulthood', false],
  ['قناة 18', true],
  ['', false],
])('"%s" is adult by its text: %s', (text, adult) => {
  expect(isAdultByText(texts(text))).toBe(adult)
  expect(isAdultByText(texts('La 1', text))).toBe(adult)
  expect(isAdultByText(texts('La 1', 'General', text))).toBe(adult)
})

test('a provider’s mark counts, unless a soft word is the only reason for it', () => {
  expect(isAdultByFlagAndText(true, texts('Canal 7'))).toBe(true)
  expect(isAdultByFlagAndText(true, texts('Radio HOT 97'))).toBe(false)
  expect(isAdultByFlagAndText(true, texts('Hot XXX'))).toBe(true)
  expect(isAdultByFlagAndText(false, texts('Radio Hot 97'))).toBe(false)
  expect(hasSoftAdultWord(texts('Sexo', 'Hotel', 'Para mayores'))).toBe(true)
  expect(hasSoftAdultWord(texts('Sexo', 'Hotel'))).toBe(false)
})
