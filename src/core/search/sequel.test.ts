import { expect, test } from 'vitest'
import { sequelMeant } from './sequel'

test.each([
  ['avatar 2', 'ES - Avatar: El sentido del agua (2022)'],
  ['avatar dos', 'ES - Avatar: El sentido del agua (2022)'],
  ['avatar 3', undefined],
  ['avatar', undefined],
  ['harry potter 2', 'Harry Potter y la cámara secreta (2002)'],
  // A remake isn't a sequel, and neither is a film with a different number.
  ['el rey león 2', undefined],
  ['rocky 2', undefined],
  // No sequel has to be worked out here: "Dune: Parte dos" has the number in its title, so an ordinary search finds it.
  ['dune 2', undefined],
])('"%s" means "%s"', (phrase, meant) => {
  const names = [
    'Avatar (2009)',
    'EN - Avatar [2009]',
    'ES - Avatar: El sentido del agua (2022)',
    'Harry Potter y la piedra filosofal (2001)',
    'Harry Potter y la cámara secreta (2002)',
    'Harry Potter y las Reliquias de la Muerte - Parte 2 (2011)',
    'El rey león (1994)',
    'El rey león (2019)',
    'Rocky (1976)',
    'Rocky III (1982)',
    'Rocky Balboa (2006)',
    'Dune (1984)',
    'Dune: La profecía (2000)',
    'Dune: Parte dos (2024)',
  ]
  expect(names.filter(sequelMeant(phrase, names))).toEqual(meant ? [meant] : [])
})
