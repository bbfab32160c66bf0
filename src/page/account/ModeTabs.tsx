/*
 * Renders two tabs whose selection follows `form.isLogin`. Selecting one calls `form.chooseMode`,
 * and because the component is an observer, the change in the form moves the selection. There is
 * no state here: the form alone decides which mode is active, and choosing the tab that is already
 * active changes nothing.
 */
import { observer } from 'mobx-react-lite'
import { type FocusNode, FocusTarget } from '../ui/focus'
import { bilingual } from '../window/language'
import styles from './ModeTabs.module.css'
import type { SignInForm } from './SignInForm'

interface Props {
  form: SignInForm
  /**
   * Both nodes are optional: the TV card passes them so that the remote can reach the tabs, the
   * touch card doesn't.
   */
  signInNode?: FocusNode
  registerNode?: FocusNode
  /** Focuses the first tab. */
  autofocus?: boolean
}

/** Switches between sign-in and registration. */
export const ModeTabs = observer(({ form, signInNode, registerNode, autofocus }: Props) => (
  <div className={styles.track} role="tablist">
    <FocusTarget
      className={styles.tab}
      node={signInNode}
      label="login_sign_in_tab"
      role="tab"
      aria-selected={form.isLogin}
      autofocus={autofocus}
      onSelect={() => form.chooseMode(true)}
    >
      {bilingual('Iniciar sesión', 'Sign in')}
    </FocusTarget>
    <FocusTarget
      className={styles.tab}
      node={registerNode}
      label="login_register_tab"
      role="tab"
      aria-selected={!form.isLogin}
      onSelect={() => form.chooseMode(false)}
    >
      {bilingual('Registrarse', 'Register')}
    </FocusTarget>
  </div>
))
