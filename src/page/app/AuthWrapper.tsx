import { observer } from 'mobx-react-lite'
import { type ComponentType, useEffect, useRef } from 'react'
import { CrossFade } from '../ui/motion'
import { bilingual } from '../window/language'
import { isLaunching, useLaunchScreenEnd } from '../window/launchScreen'
import type { AppBootstrap } from './AppBootstrap'
import { BootSplash } from './BootSplash'
import { loadedLater } from './loadedLater'
import { ProgressPage } from './ProgressPage'
import type { GateStage, SessionGate } from './SessionGate'
import styles from './start.module.css'

// Wraps a screen whose code is loaded when first needed, because no session shows all screens. The first one to be
// rendered removes the launch screen.
const later = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  loadedLater(
    async () => {
      const Screen = await load()
      return (props: Props) => {
        useLaunchScreenEnd()
        return <Screen {...props} />
      }
    },
    <ProgressPage />,
  )
const LoginScreen = later(async () => (await import('../account/LoginScreen')).LoginScreen)
const ResponsibleUseScreen = later(
  async () => (await import('./declaration/ResponsibleUseScreen')).ResponsibleUseScreen,
)
const PlaylistManagerScreen = later(
  async () => (await import('../sources/manager/PlaylistManagerScreen')).PlaylistManagerScreen,
)
const loadShell = () => import('./shells/AppShell')
// Unlike the other screens, `AppShell` decides itself when the launch screen ends.
const AppShell = loadedLater(async () => (await loadShell()).AppShell, <ProgressPage />)
// Preloaded immediately, because most users are already signed in.
AppShell.preload()

/** Shows the sign-in, the declaration, the set-up of the first list or the player itself, and fades between them. */
export const AuthWrapper = observer(({ bootstrap }: { bootstrap: AppBootstrap }) => {
  const { app, currentUser, preferences } = bootstrap
  const stage = app ? app.gate.stage : currentUser.user ? 'checking' : 'signIn'
  const shown = useRef(stage)
  const fadeMs = useRef(0)
  // The sign-in stays visible while a new user is being checked.
  if (stage !== shown.current && (stage !== 'checking' || shown.current !== 'signIn')) {
    shown.current = stage
    // The first screen appears without a fade, because otherwise the logo would vanish for a moment and reappear.
    fadeMs.current = isLaunching() ? 0 : 200
  }
  useEffect(() => {
    if (stage === 'signIn') ResponsibleUseScreen.preload()
    if (stage === 'signIn' || stage === 'declaration') PlaylistManagerScreen.preload()
    if (stage !== 'app')
      loadShell().then(
        ({ preloadFirstSection }) => preloadFirstSection(preferences),
        () => {},
      )
  }, [stage, preferences])
  return (
    <CrossFade id={shown.current} ms={fadeMs.current} className={styles.stages}>
      <Stage bootstrap={bootstrap} stage={shown.current} />
    </CrossFade>
  )
})

const Stage = observer(({ bootstrap, stage }: { bootstrap: AppBootstrap; stage: GateStage }) => {
  const { app, device, preferences } = bootstrap
  if (stage === 'signIn') {
    const { hasGoogleSignIn } = bootstrap.currentUser
    return <LoginScreen device={device} preferences={preferences} hasGoogleSignIn={hasGoogleSignIn} />
  }
  if (app) return <SignedIn gate={app.gate} stage={stage} />
  const locked = bilingual(
    'Otro programa está usando la base de datos. Esperando a que termine…',
    'Another program is using the database. Waiting for it to finish…',
  )
  return <BootSplash notice={bootstrap.isStoreLocked ? locked : undefined} />
})

const SignedIn = observer(({ gate, stage }: { gate: SessionGate; stage: GateStage }) => {
  const { user, acceptedVersion } = gate
  if (stage === 'declaration' && user) {
    return (
      <ResponsibleUseScreen
        key={user.uid}
        uid={user.uid}
        email={user.email}
        previousVersion={acceptedVersion || undefined}
        onAccepted={() => gate.onDeclarationAccepted(user.uid)}
      />
    )
  }
  if (stage === 'firstList') return <PlaylistManagerScreen />
  if (stage === 'app') return <AppShell />
  return <ProgressPage />
})
