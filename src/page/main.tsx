import { createRoot } from 'react-dom/client'
import './app/theme/theme.css'
import { AppBootstrap } from './app/AppBootstrap'
import { AppRoot } from './app/AppRoot'
import { ConnectionGate } from './app/ConnectionGate'
import { DeviceConnection } from './app/connection'
import { releaseLaunchScreen } from './app/launchScreen'
import { followWindowLayout } from './app/layout'
import { showDatabaseResetNotice } from './app/showDatabaseResetNotice'
import { startApp } from './app/startApp'

const connection = new DeviceConnection()
const bootstrap = new AppBootstrap(connection.device, {
  startApp,
  releaseLaunchScreen,
  showDatabaseResetNotice,
})
void bootstrap.runAppBootstrap()

followWindowLayout()
createRoot(document.getElementById('root')!).render(
  <ConnectionGate connection={connection}>
    <AppRoot bootstrap={bootstrap} />
  </ConnectionGate>,
)
