/*
 * Renders the email and password fields, plus a confirmation field while registering. Values live
 * in the form, and each keystroke goes back through its setters. Submitting the email field moves
 * the focus to the password, while the other two submit the whole form.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { FocusNode } from '../ui/focus'
import { FormField } from '../ui/forms/FormField'
import { bilingual } from '../window/language'
import styles from './LoginScreen.module.css'
import type { SignInForm } from './SignInForm'

interface Props {
  form: SignInForm
  /** Focus nodes of the fields, on the TV only, where the remote moves between them. */
  nodes?: Record<'email' | 'password' | 'confirmation', FocusNode>
}

export const SignInFields = observer(({ form, nodes }: Props) => {
  // The state initializer creates this node once, so the email field keeps focusing the same node
  // across renders. It is created even if `nodes` is given, because hooks can't be conditional.
  const [ownPassword] = useState(() => new FocusNode('login_password'))
  // The password field needs a node on touch devices too, as the target of the email field's
  // "next" key.
  const password = nodes?.password ?? ownPassword
  return (
    <div className={styles.fields}>
      <FormField
        label={bilingual('Correo electrónico', 'Email address')}
        kind="email"
        icon="mail"
        value={form.email}
        onChange={form.setEmail}
        onSubmit={() => password.focus()}
        submitKey="next"
        node={nodes?.email}
      />
      <FormField
        label={bilingual('Contraseña', 'Password')}
        kind="password"
        icon="lock"
        value={form.password}
        onChange={form.setPassword}
        onSubmit={form.submitEmailAuth}
        submitKey="done"
        node={password}
      />
      {!form.isLogin && (
        <FormField
          label={bilingual('Confirmar contraseña', 'Confirm password')}
          kind="password"
          icon="lock"
          value={form.confirmation}
          onChange={form.setConfirmation}
          onSubmit={form.submitEmailAuth}
          submitKey="done"
          node={nodes?.confirmation}
        />
      )}
    </div>
  )
})
