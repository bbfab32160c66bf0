import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { bilingual } from '../app/language'
import { GlassCard } from '../ui/brand/GlassCard'
import { LabeledDivider } from '../ui/brand/LabeledDivider'
import { FocusNode, FocusTarget } from '../ui/focus'
import { FormActionButton } from '../ui/forms/FormActionButton'
import { FormField } from '../ui/forms/FormField'
import { ProgressRing } from '../ui/states/ProgressRing'
import { GoogleMark } from './GoogleMark'
import styles from './LoginScreen.module.css'
import { ModeTabs } from './ModeTabs'
import type { SignInForm } from './SignInForm'

/** The form for finger and keyboard. */
export const SignInCard = observer(({ form }: { form: SignInForm }) => {
  const [password] = useState(() => new FocusNode('login_password'))
  return (
    <GlassCard>
      <ModeTabs form={form} />
      <div className={styles.fields}>
        <FormField
          label={bilingual('Correo electrónico', 'Email address')}
          kind="email"
          icon="mail"
          value={form.email}
          onChange={form.setEmail}
          onSubmit={() => password.focus()}
        />
        <FormField
          label={bilingual('Contraseña', 'Password')}
          kind="password"
          icon="lock"
          value={form.password}
          onChange={form.setPassword}
          onSubmit={form.submitEmailAuth}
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
          />
        )}
      </div>
      {form.isLogin && (
        <FocusTarget
          className={styles.forgot}
          label="login_forgot"
          onSelect={form.sendPasswordReset}
          disabled={form.busy}
        >
          ¿Olvidaste tu contraseña?
        </FocusTarget>
      )}
      <div className={styles.submit} data-ready={form.canSubmit || undefined}>
        <FormActionButton label={submitLabel(form)} onPressed={form.submitEmailAuth} busy={form.busy} />
      </div>
      <div className={styles.or}>
        <LabeledDivider label={bilingual('o', 'or')} />
      </div>
      <FocusTarget
        className={styles.google}
        label="login_google"
        onSelect={form.continueWithGoogle}
        disabled={form.busy}
      >
        {form.busy ? (
          <ProgressRing size={22} color="#fff" />
        ) : (
          <>
            <GoogleMark />
            {bilingual('Continuar con Google', 'Continue with Google')}
          </>
        )}
      </FocusTarget>
    </GlassCard>
  )
})

export const submitLabel = ({ isLogin }: SignInForm) =>
  isLogin ? bilingual('Entrar', 'Sign in') : bilingual('Crear cuenta', 'Create account')
