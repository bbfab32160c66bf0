import { observer } from 'mobx-react-lite'
import { type ComponentProps, type ReactNode, useLayoutEffect, useState } from 'react'
import { FocusNode, FocusScope } from '../ui/focus'
import { StateMessage } from '../ui/states/StateMessage'
import { bilingual } from '../window/language'
import styles from './ConnectionGate.module.css'
import type { DeviceConnection } from './connection'

/** Shows the player, covered by a message if the connection to its device is lost or another window has taken over. */
export const ConnectionGate = observer(
  ({ connection, children }: { connection: DeviceConnection; children: ReactNode }) => {
    const { phase, takeBack } = connection
    return (
      <>
        <div className={styles.player} inert={phase === 'lost' || phase === 'takenOver'}>
          {children}
        </div>
        {phase === 'lost' && (
          <Notice
            icon="noSignal"
            title={bilingual('El reproductor se ha cerrado', 'The player has closed')}
            text={bilingual(
              'Vuelve solo en cuanto esté en marcha otra vez.',
              'It comes back by itself as soon as it runs again.',
            )}
          />
        )}
        {phase === 'takenOver' && (
          <Notice
            icon="openExternal"
            title={bilingual('Abierto en otra ventana', 'Open in another window')}
            text={bilingual(
              'El reproductor sigue en la ventana nueva.',
              'The player goes on in the new window.',
            )}
            action={{ label: bilingual('Usar aquí', 'Use it here'), onSelect: takeBack }}
          />
        )}
      </>
    )
  },
)

/** Holds the focus, so that the remote can't control the player behind it. */
function Notice(message: ComponentProps<typeof StateMessage>) {
  const [node] = useState(() => new FocusNode('connection_notice'))
  useLayoutEffect(() => node.focus(), [node])
  return (
    <FocusScope node={node} data-layer className={styles.cover} role="alertdialog" aria-label={message.title}>
      <StateMessage {...message} />
    </FocusScope>
  )
}
