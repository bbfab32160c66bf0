import { observer } from 'mobx-react-lite'
import { RouteHost } from '../ui/routes'
import { AppObjectsContext } from '../window/AppObjects'
import type { AppBootstrap } from './AppBootstrap'
import { AuthWrapper } from './AuthWrapper'
import { BootSplash } from './BootSplash'

/**
 * The whole window. The sign-in stands at the same place before and after the store is open, so what is typed into it
 * stays.
 */
export const AppRoot = observer(({ bootstrap }: { bootstrap: AppBootstrap }) => {
  const { stage, errorMessage, runAppBootstrap, app } = bootstrap
  return (
    // Around the host: what is opened above the first page needs the objects, too.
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
