import { createRoot } from 'react-dom/client'
import './window/theme/theme.css'
import { AppBootstrap } from './app/AppBootstrap'
import { AppRoot } from './app/AppRoot'
import { ConnectionGate } from './app/ConnectionGate'
import { DeviceConnection } from './app/connection'
import { showDatabaseResetNotice } from './app/showDatabaseResetNotice'
import { startApp } from './app/startApp'
import { followWindowLayout } from './window/layout'

const connection = new DeviceConnection()
const bootstrap = new AppBootstrap(connection.device, {
  startApp,
  showDatabaseResetNotice,
})
void bootstrap.runAppBootstrap()

followWindowLayout()
createRoot(document.getElementById('root')!).render(
  <ConnectionGate connection={connection}>
    <AppRoot bootstrap={bootstrap} />
  </ConnectionGate>,
)
