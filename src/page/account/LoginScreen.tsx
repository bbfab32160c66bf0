import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { Preferences } from '../../core/preferences'
import type { DeviceApi } from '../../device/api'
import { FeatureChipsRow } from '../ui/brand/FeatureChipsRow'
import { GlowBackdrop } from '../ui/brand/GlowBackdrop'
import { WelcomeHeader } from '../ui/brand/WelcomeHeader'
import { FocusNode, FocusScope, type KeyPress } from '../ui/focus'
import { IntroPanes } from '../ui/frame'
import type { IconName } from '../ui/icons/icons'
import { hideErrorSnackBar, replaceSnackBar } from '../ui/routes'
import { bilingual } from '../window/language'
import { useDeviceLayout, windowLayout } from '../window/layout'
import styles from './LoginScreen.module.css'
import { PlayerIntro, tagline, WelcomeChip } from './PlayerIntro'
import { SignInCard } from './SignInCard'
import { SignInForm } from './SignInForm'
import { showAccountPicker } from './showAccountPicker'
import { TvSignInCard } from './TvSignInCard'
import { nextLoginPlace, type TvLoginPlace } from './tvLoginKeys'

interface Props {
  device: DeviceApi
  preferences: Preferences
  hasGoogleSignIn: boolean
}

/** Sign-in and registration. Never navigates: its parent replaces it once there is a user. */
export const LoginScreen = observer((props: Props) => {
  const { tvLayout, deviceClass } = useDeviceLayout()
  const [form] = useState(() => newSignInForm(props))
  useEffect(() => form.show(), [form])
  const { busy } = form
  useEffect(() => {
    if (busy) hideErrorSnackBar()
  }, [busy])
  return (
    <main className={styles.screen}>
      <GlowBackdrop tvLayout={tvLayout} wide />
      {tvLayout ? (
        <TvLogin form={form} />
      ) : deviceClass === 'tabletLandscape' ? (
        <WideLogin form={form} />
      ) : (
        <LoginColumn form={form} />
      )}
    </main>
  )
})

const newSignInForm = ({ device, preferences, hasGoogleSignIn }: Props) =>
  new SignInForm({
    account: device.account,
    profile: () => device.platform.profile(),
    preferences,
    hasGoogleSignIn,
    showAccountPicker,
    showError: message => replaceSnackBar(message, { error: true }),
    showNotice: message => replaceSnackBar(message),
  })

interface LayoutProps {
  form: SignInForm
}

const welcomeOf = ({ isLogin, lastEmail }: SignInForm) => (isLogin ? lastEmail : undefined)

const pills: [IconName, string][] = [
  ['assistant', 'IA Descubrir'],
  ['search', 'Buscar todo'],
  ['verified', 'Sin anuncios'],
]

const LoginColumn = observer(({ form }: LayoutProps) => {
  const welcome = welcomeOf(form)
  return (
    <div className={styles.scroll}>
      <div className={styles.column}>
        <WelcomeHeader tagline={tagline} chips={<FeatureChipsRow features={pills} />}>
          {welcome && <WelcomeChip email={welcome} />}
        </WelcomeHeader>
        {form.farewell && (
          <p className={styles.farewell} role="alert">
            {form.farewell}
          </p>
        )}
        <SignInCard form={form} />
        <Footer />
      </div>
    </div>
  )
})

const WideLogin = observer(({ form }: LayoutProps) => (
  <IntroPanes className={styles.panes} intro={<PlayerIntro welcome={welcomeOf(form)} />}>
    <div className={styles.scroll}>
      <div className={styles.task}>
        {form.isLogin ? (
          <Caption
            alert={form.farewell}
            title={bilingual('ACCESO A TU CUENTA', 'SIGN IN TO YOUR ACCOUNT')}
            subtitle={bilingual(
              'Entra para sincronizar listas y progreso',
              'Sign in to sync your lists and progress',
            )}
          />
        ) : (
          <Caption
            title={bilingual('CREAR CUENTA', 'CREATE ACCOUNT')}
            subtitle={bilingual('Regístrate en unos segundos', 'Create your account in seconds')}
          />
        )}
        <SignInCard form={form} />
        <Footer />
      </div>
    </div>
  </IntroPanes>
))

const TvLogin = observer(({ form }: LayoutProps) => {
  const [screen] = useState(() => new FocusNode('login_tv_screen'))
  const [nodes] = useState(newTvLoginNodes)

  const onKey = ({ key, phase }: KeyPress) => {
    if (phase === 'up') return false
    const focused = tvLoginPlaces.find(place => nodes[place].hasFocus)
    const next = nextLoginPlace(focused, key, {
      isLogin: form.isLogin,
      offersGoogle: form.offersGoogle,
      isTvDevice: windowLayout.isTvDevice,
    })
    if (next && nodes[next].canFocus) nodes[next].focus()
    return next !== undefined
  }
  return (
    <FocusScope node={screen} className={styles.tv} onKey={onKey}>
      <IntroPanes tv className={styles.panes} intro={<PlayerIntro welcome={welcomeOf(form)} />}>
        <div className={styles.scroll}>
          <div className={styles.task}>
            {form.isLogin ? (
              <Caption
                alert={form.farewell}
                title="ACCESO A TU CUENTA"
                subtitle="Entra para sincronizar listas y progreso"
              />
            ) : (
              <Caption title="CREAR CUENTA" subtitle="Regístrate en unos segundos" />
            )}
            <TvSignInCard form={form} nodes={nodes} isTvDevice={windowLayout.isTvDevice} />
          </div>
        </div>
      </IntroPanes>
    </FocusScope>
  )
})

const newTvLoginNodes = (): Record<TvLoginPlace, FocusNode> => ({
  google: new FocusNode('login_google'),
  signInTab: new FocusNode('login_sign_in_tab'),
  registerTab: new FocusNode('login_register_tab'),
  email: new FocusNode('login_email'),
  password: new FocusNode('login_password'),
  confirmation: new FocusNode('login_confirmation'),
  forgot: new FocusNode('login_forgot'),
  submit: new FocusNode('login_submit'),
})
const tvLoginPlaces = Object.keys(newTvLoginNodes()) as TvLoginPlace[]

interface CaptionProps {
  title: string
  subtitle: string
  /** Replaces the subtitle. */
  alert?: string
}

const Caption = ({ title, subtitle, alert }: CaptionProps) => (
  <header className={styles.caption}>
    <h2>{title}</h2>
    {alert ? (
      <p className={styles.farewell} role="alert">
        {alert}
      </p>
    ) : (
      <p>{subtitle}</p>
    )}
  </header>
)

const Footer = () => <p className={styles.footer}>Sin anuncios · Sin ventas · Solo tu contenido</p>
