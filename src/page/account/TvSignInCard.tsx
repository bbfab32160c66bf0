/*
 * Arranges the same `SignInForm` as the touch card for a remote, with the Google option first and
 * a focus node for each place the user can reach. The nodes come from the parent and are passed on
 * to the tabs, fields and buttons. Exactly one element asks for the initial focus: the Google
 * button if it is offered and this isn't a TV device, otherwise the first tab.
 */
import { observer } from 'mobx-react-lite'
import { GlassCard } from '../ui/brand/GlassCard'
import { LabeledDivider } from '../ui/brand/LabeledDivider'
import { type FocusNode, TvFocusHighlight } from '../ui/focus'
import { FormActionButton } from '../ui/forms/FormActionButton'
import { RecommendedOptionButton } from '../ui/forms/RecommendedOptionButton'
import { bilingual } from '../window/language'
import { GoogleMark } from './GoogleMark'
import styles from './LoginScreen.module.css'
import { ModeTabs } from './ModeTabs'
import { submitLabel } from './SignInCard'
import { SignInFields } from './SignInFields'
import type { SignInForm } from './SignInForm'
import type { TvLoginPlace } from './tvLoginKeys'

interface Props {
  form: SignInForm
  /**
   * Some nodes have an element only at times: `google` while that sign-in is offered,
   * `confirmation` while registering and `forgot` while signing in. Code that moves the focus has
   * to allow for that.
   */
  nodes: Record<TvLoginPlace, FocusNode>
  /**
   * Affects only the initial focus. With true, it starts on the first tab even if the Google
   * button is above it.
   */
  isTvDevice: boolean
}

/** The sign-in form for the remote. */
export const TvSignInCard = observer(({ form, nodes, isTvDevice }: Props) => (
  <GlassCard large>
    {form.offersGoogle && (
      <>
        <RecommendedOptionButton
          leading={<GoogleMark />}
          title={bilingual('Continuar con Google', 'Continue with Google')}
          height="var(--google-height)"
          onSelect={form.continueWithGoogle}
          loading={form.running === 'google'}
          node={nodes.google}
          autofocus={!isTvDevice}
        />
        <div className={styles.or}>
          <LabeledDivider label={bilingual('o', 'or')} />
        </div>
      </>
    )}
    <ModeTabs
      form={form}
      signInNode={nodes.signInTab}
      registerNode={nodes.registerTab}
      autofocus={isTvDevice || !form.offersGoogle}
    />
    <SignInFields form={form} nodes={nodes} />
    {form.isLogin && (
      <div className={styles.lastRow}>
        <TvFocusHighlight
          className={styles.forgot}
          borderRadius={8}
          intensity="soft"
          node={nodes.forgot}
          onSelect={form.sendPasswordReset}
          disabled={form.busy}
        >
          {bilingual('¿Olvidaste tu contraseña?', 'Forgot your password?')}
        </TvFocusHighlight>
      </div>
    )}
    <div className={styles.submit}>
      <FormActionButton
        label={submitLabel(form)}
        onSelect={form.submitEmailAuth}
        busy={form.running === 'email'}
        intensity="soft"
        node={nodes.submit}
      />
    </div>
  </GlassCard>
))
