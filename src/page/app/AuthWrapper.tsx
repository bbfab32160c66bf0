import { observer } from 'mobx-react-lite'
import { lazy, Suspense } from 'react'
import type { AppBootstrap } from './AppBootstrap'
import { ProgressPage } from './ProgressPage'
import type { SessionGate } from './SessionGate'

// Each comes when it is first needed: nobody sees all of them in one evening.
const LoginScreen = lazy(async () => ({ default: (await import('../account/LoginScreen')).LoginScreen }))
const ResponsibleUseScreen = lazy(async () => ({
  default: (await import('./declaration/ResponsibleUseScreen')).ResponsibleUseScreen,
}))
const PlaylistManagerScreen = lazy(async () => ({
  default: (await import('../sources/PlaylistManagerScreen')).PlaylistManagerScreen,
}))
const AppShell = lazy(async () => ({ default: (await import('./shells/AppShell')).AppShell }))

/** What the user stands before: the sign-in, the declaration, the first list or the player itself. */
export const AuthWrapper = observer(({ bootstrap }: { bootstrap: AppBootstrap }) => {
  const { app, currentUser, device, preferences } = bootstrap
  const isSignedOut = app ? app.gate.stage === 'signIn' : !currentUser.user
  return (
    <Suspense fallback={<ProgressPage />}>
      {isSignedOut ? (
        <LoginScreen device={device} preferences={preferences} />
      ) : app ? (
        <SignedIn gate={app.gate} />
      ) : (
        <ProgressPage />
      )}
    </Suspense>
  )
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
