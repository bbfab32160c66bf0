import { observer } from 'mobx-react-lite'
import type { ComponentType } from 'react'
import { bilingual } from '../window/language'
import type { AppBootstrap } from './AppBootstrap'
import { BootSplash } from './BootSplash'
import { loadedLater } from './loadedLater'
import { ProgressPage } from './ProgressPage'
import type { SessionGate } from './SessionGate'

// Each comes when it is first needed: nobody sees all of them in one evening.
const later = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  loadedLater(load, <ProgressPage />)
const LoginScreen = later(async () => (await import('../account/LoginScreen')).LoginScreen)
const ResponsibleUseScreen = later(
  async () => (await import('./declaration/ResponsibleUseScreen')).ResponsibleUseScreen,
)
const PlaylistManagerScreen = later(
  async () => (await import('../sources/manager/PlaylistManagerScreen')).PlaylistManagerScreen,
)
const AppShell = later(async () => (await import('./shells/AppShell')).AppShell)

/** What the user stands before: the sign-in, the declaration, the first list or the player itself. */
export const AuthWrapper = observer(({ bootstrap }: { bootstrap: AppBootstrap }) => {
  const { app, currentUser, device, preferences } = bootstrap
  const isSignedOut = app ? app.gate.stage === 'signIn' : !currentUser.user
  if (isSignedOut) return <LoginScreen device={device} preferences={preferences} />
  if (app) return <SignedIn gate={app.gate} />
  const locked = bilingual(
    'Otro programa está usando la base de datos. Esperando a que termine…',
    'Another program is using the database. Waiting for it to finish…',
  )
  return <BootSplash notice={bootstrap.isStoreLocked ? locked : undefined} />
})

const SignedIn = observer(({ gate }: { gate: SessionGate }) => {
  const { stage, user, acceptedVersion } = gate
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
