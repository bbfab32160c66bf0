import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import styles from './ConnectionGate.module.css'
import type { DeviceConnection } from './connection'

/** Shows the player, and over it what became of its device when the line between them is cut. */
export const ConnectionGate = observer(
  ({ connection, children }: { connection: DeviceConnection; children: ReactNode }) => (
    <>
      {children}
      {connection.phase === 'lost' && (
        <Notice title="El reproductor se ha cerrado" line="Vuelve solo en cuanto esté en marcha otra vez." />
      )}
      {connection.phase === 'takenOver' && (
        <Notice title="Abierto en otra ventana" line="El reproductor sigue en la ventana nueva.">
          <button type="button" className={styles.button} onClick={() => connection.takeBack()}>
            Usar aquí
          </button>
        </Notice>
      )}
    </>
  ),
)

function Notice({ title, line, children }: { title: string; line: string; children?: ReactNode }) {
  return (
    <div className={styles.cover} role="alertdialog" aria-label={title}>
      <h1>{title}</h1>
      <p>{line}</p>
      {children}
    </div>
  )
}
