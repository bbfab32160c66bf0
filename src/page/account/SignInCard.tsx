/*
 * Stacks the mode tabs, the fields, the password reset, the submit button and the Google option,
 * all driven by one `SignInForm`. The card keeps no state: it reads the form while rendering and
 * hands the form's bound methods to the controls. The submit button accepts a press even when
 * `canSubmit` is false, which only drops the `data-ready` mark. Such a press reaches
 * `submitEmailAuth`, which tells the user what is missing.
 */
import { observer } from 'mobx-react-lite'
import { GlassCard } from '../ui/brand/GlassCard'
import { LabeledDivider } from '../ui/brand/LabeledDivider'
import { FocusTarget } from '../ui/focus'
import { FormActionButton } from '../ui/forms/FormActionButton'
import { ProgressRing } from '../ui/states/ProgressRing'
import { bilingual } from '../window/language'
import { GoogleMark } from './GoogleMark'
import styles from './LoginScreen.module.css'
import { ModeTabs } from './ModeTabs'
import { SignInFields } from './SignInFields'
import type { SignInForm } from './SignInForm'

/** The sign-in form for touch and keyboard. */
export const SignInCard = observer(({ form }: { form: SignInForm }) => (
  <GlassCard>
    <ModeTabs form={form} />
    <SignInFields form={form} />
    {form.isLogin && (
      <div className={styles.lastRow}>
        <FocusTarget
          className={styles.forgot}
          label="login_forgot"
          onSelect={form.sendPasswordReset}
          disabled={form.busy}
        >
          ¿Olvidaste tu contraseña?
        </FocusTarget>
      </div>
    )}
    <div className={styles.submit} data-ready={form.canSubmit || undefined}>
      <FormActionButton
        label={submitLabel(form)}
        onSelect={form.submitEmailAuth}
        busy={form.running === 'email'}
      />
    </div>
    {form.offersGoogle && <GoogleSignIn form={form} />}
  </GlassCard>
))

/**
 * Disabled during any pending action, but the ring replaces the label only if that action is the
 * Google sign-in. After a successful one, `running` stays set, so the ring keeps turning while the
 * next screen appears.
 */
const GoogleSignIn = observer(({ form }: { form: SignInForm }) => (
  <>
    <div className={styles.or}>
      <LabeledDivider label={bilingual('o', 'or')} />
    </div>
    <FocusTarget
      className={styles.google}
      label="login_google"
      onSelect={form.continueWithGoogle}
      disabled={form.busy}
    >
      {form.running === 'google' ? (
        <ProgressRing size={22} color="#fff" />
      ) : (
        <>
          <GoogleMark />
          {bilingual('Continuar con Google', 'Continue with Google')}
        </>
      )}
    </FocusTarget>
  </>
))

/**
 * Also used by the TV card. It reads `isLogin` during the caller's render, so callers must be
 * observers for the label to follow the tabs.
 */
export const submitLabel = ({ isLogin }: SignInForm) =>
  isLogin ? bilingual('Entrar', 'Sign in') : bilingual('Crear cuenta', 'Create account')
