import { observer } from 'mobx-react-lite'
import { RouteHost } from '../ui/routes'
import { AppObjectsContext } from '../window/AppObjects'
import type { AppBootstrap } from './AppBootstrap'
import { AuthWrapper } from './AuthWrapper'
import { BootSplash } from './BootSplash'

/** The whole window. The sign-in stays mounted when the database opens, so that anything typed there is kept. */
export const AppRoot = observer(({ bootstrap }: { bootstrap: AppBootstrap }) => {
  const { stage, errorMessage, runAppBootstrap, app } = bootstrap
  return (
    // Outside `RouteHost`, because pages opened above the first one need the objects, too.
    <AppObjectsContext value={app?.objects}>
      <RouteHost>
        {stage === 'loading' ? (
          <BootSplash errorMessage={errorMessage} onRetry={runAppBootstrap} />
        ) : (
          <AuthWrapper bootstrap={bootstrap} />
        )}
      </RouteHost>
    </AppObjectsContext>
  )
})
