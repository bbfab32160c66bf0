import { createRoot } from 'react-dom/client'
import './app/theme/theme.css'
import { ConnectionGate } from './app/ConnectionGate'
import { DeviceConnection } from './app/connection'

createRoot(document.getElementById('root')!).render(
  <ConnectionGate connection={new DeviceConnection()}>Telvane Quor</ConnectionGate>,
)
