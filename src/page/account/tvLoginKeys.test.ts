/*
 * Checks `nextLoginPlace` as a pure function: one table follows a held key all the way round the
 * form, the other checks single key presses. The form's variants differ in one flag each from the
 * TV's sign-in form with Google.
 */
import { expect, test } from 'vitest'
import { nextLoginPlace, type TvLoginPlace, type TvLoginState } from './tvLoginKeys'

const signIn: TvLoginState = { isLogin: true, offersGoogle: true, isTvDevice: true }
const register: TvLoginState = { ...signIn, isLogin: false }
const withoutGoogle: TvLoginState = { ...signIn, offersGoogle: false }
const desktop: TvLoginState = { ...signIn, isTvDevice: false }

/** The places that the focus passes through while a key is held, until it is back at the start. */
function round(start: TvLoginPlace, key: 'up' | 'down', state: TvLoginState) {
  const places = [start]
  // Ends only on returning to `start` or on reaching a place without a way on, so `start` has to
  // lie on the cycle. On a TV, 'google' with 'down' would loop forever: 'submit' leads to
  // 'signInTab', never back to 'google'.
  for (let place = nextLoginPlace(start, key, state); place && place !== start; ) {
    places.push(place)
    place = nextLoginPlace(place, key, state)
  }
  return places.join(' ')
}

// On a TV, down from 'submit' skips 'google', which up still reaches from the tabs. Up from
// 'email' lands on the tab of the form being shown.
test.each([
  ['signInTab', 'down', signIn, 'signInTab email password forgot submit'],
  ['signInTab', 'down', register, 'signInTab email password confirmation submit'],
  ['google', 'down', desktop, 'google signInTab email password forgot submit'],
  ['submit', 'up', signIn, 'submit forgot password email signInTab google'],
  ['submit', 'up', register, 'submit confirmation password email registerTab google'],
  ['submit', 'up', withoutGoogle, 'submit forgot password email signInTab'],
] as const)('from %s %s, %j', (start, key, state, places) => expect(round(start, key, state)).toBe(places))

test.each([
  [undefined, 'ok', signIn, 'google'],
  [undefined, 'right', withoutGoogle, 'signInTab'],
  [undefined, 'up', signIn, undefined],
  ['signInTab', 'right', signIn, 'registerTab'],
  ['registerTab', 'left', signIn, 'signInTab'],
  ['registerTab', 'right', signIn, undefined],
  ['signInTab', 'left', signIn, undefined],
  ['submit', 'ok', signIn, undefined],
] as const)('from %s %s', (from, key, state, to) => expect(nextLoginPlace(from, key, state)).toBe(to))
