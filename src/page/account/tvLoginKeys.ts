import type { RemoteKey } from '../ui/focus'

export type TvLoginPlace =
  'google' | 'signInTab' | 'registerTab' | 'email' | 'password' | 'confirmation' | 'forgot' | 'submit'

export interface TvLoginState {
  isLogin: boolean
  offersGoogle: boolean
  isTvDevice: boolean
}

/**
 * Where a key moves the focus in the TV's sign-in form: up and down cycle through the column, left and right switch
 * between the tabs. Undefined leaves the key to the control itself. `from` is undefined while nothing has the focus.
 */
export function nextLoginPlace(
  from: TvLoginPlace | undefined,
  key: RemoteKey | undefined,
  { isLogin, offersGoogle, isTvDevice }: TvLoginState,
): TvLoginPlace | undefined {
  const top = offersGoogle ? 'google' : 'signInTab'
  const aboveTabs = offersGoogle ? 'google' : 'submit'
  const belowPassword = isLogin ? 'forgot' : 'confirmation'
  const ways: Record<TvLoginPlace, { [key in RemoteKey]?: TvLoginPlace }> = {
    google: { up: 'submit', down: 'signInTab' },
    signInTab: { up: aboveTabs, down: 'email', right: 'registerTab' },
    registerTab: { up: aboveTabs, down: 'email', left: 'signInTab' },
    email: { up: isLogin ? 'signInTab' : 'registerTab', down: 'password' },
    password: { up: 'email', down: belowPassword },
    confirmation: { up: 'password', down: 'submit' },
    forgot: { up: 'password', down: 'submit' },
    submit: { up: belowPassword, down: isTvDevice ? 'signInTab' : top },
  }
  const wayIn = { ok: top, down: top, right: top } as const
  const way: { [key in RemoteKey]?: TvLoginPlace } = from ? ways[from] : wayIn
  return key && way[key]
}
