/*
 * Checks which empty field a copied text is offered to, for both kinds of list, by comparing only
 * the name that comes back.
 */
import { expect, test } from 'vitest'
import { pasteTarget } from './pasteTarget'
import { emptyFields } from './providerFields'

const m3u = emptyFields
const xtream = { ...emptyFields, isM3u: false }
const withServer = { ...xtream, server: 'http://tv.example' }
/**
 * The single space counts as a password, since passwords aren't trimmed. With every field filled,
 * 'eva' finds no target.
 */
const full = { ...withServer, user: 'eva', password: ' ' }

test.each([
  ['HTTPS://tv.example/a.m3u', m3u, 'url'],
  ['tv.example.com', m3u, 'url'],
  ['eva', m3u, undefined],
  ['http://tv.example', { ...m3u, m3uUrl: 'x' }, undefined],
  ['http://tv.example', xtream, 'servidor'],
  ['eva', xtream, 'usuario'],
  ['x'.repeat(64), withServer, 'usuario'],
  ['x'.repeat(65), withServer, 'contrasena'],
  ['two words', withServer, 'contrasena'],
  ['http://tv.example', { ...withServer, user: 'eva' }, 'contrasena'],
  ['eva', full, undefined],
])('%s', (text, fields, name) => {
  expect(pasteTarget(text, fields)?.name).toBe(name)
})
