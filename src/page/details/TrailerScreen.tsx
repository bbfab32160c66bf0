import { useEffect, useRef, useState } from 'react'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { StateMessage } from '../ui/states/StateMessage'
import { useDeviceLayout } from '../window/layout'
import styles from './TrailerScreen.module.css'

interface Props {
  /** Address of the page with the video player. */
  address: string
  close: () => void
}

const longestWaitMs = 10_000

/** A title's trailer, in the player of the site that hosts it. */
export const TrailerScreen = ({ address, close }: Props) => {
  const { tvLayout } = useDeviceLayout()
  const [attempt, setAttempt] = useState(0)
  const isReachable = useReachable(address, attempt)
  const frame = useRef<HTMLIFrameElement>(null)
  useEffect(() => whenVideoEnds(frame, close), [close])
  return (
    <div className={styles.dialog}>
      <header className={styles.header}>
        <span>TRÁILER OFICIAL</span>
        <FocusTarget
          label="trailer_close"
          className={styles.close}
          aria-label="Cerrar"
          autofocus={tvLayout}
          onSelect={close}
        >
          <Icon name="close" size={20} />
        </FocusTarget>
      </header>
      <div className={styles.video}>
        {isReachable ? (
          <iframe
            key={attempt}
            ref={frame}
            src={address}
            title="Tráiler oficial"
            allow="autoplay; encrypted-media; fullscreen; picture-in-picture"
            // Keeps the site from opening windows or replacing this page.
            sandbox="allow-scripts allow-same-origin allow-presentation"
            onLoad={({ currentTarget }) => askForEvents(currentTarget)}
          />
        ) : (
          <StateMessage
            error
            icon="trailer"
            title="No se puede abrir el tráiler"
            text="Comprueba la conexión e inténtalo de nuevo."
            action={{ label: 'Reintentar', icon: 'refresh', onSelect: () => setAttempt(attempt + 1) }}
          />
        )}
      </div>
    </div>
  )
}

/** Frames don't report that a page failed to load, so this requests it separately. */
function useReachable(address: string, attempt: number): boolean {
  const [failed, setFailed] = useState<number>()
  useEffect(() => {
    const leaving = new AbortController()
    const signal = AbortSignal.any([leaving.signal, AbortSignal.timeout(longestWaitMs)])
    fetch(address, { mode: 'no-cors', credentials: 'omit', signal }).catch(
      () => leaving.signal.aborted || setFailed(attempt),
    )
    return () => leaving.abort()
  }, [address, attempt])
  return failed !== attempt
}

/** The site's player only reports events to pages that have said they are listening. */
const askForEvents = ({ contentWindow, src }: HTMLIFrameElement) =>
  contentWindow?.postMessage(JSON.stringify({ event: 'listening', id: 'trailer' }), new URL(src).origin)

const ended = 0

function whenVideoEnds(frame: { current: HTMLIFrameElement | null }, action: () => void): () => void {
  const onMessage = ({ source, data }: MessageEvent) => {
    if (!frame.current || source !== frame.current.contentWindow || typeof data !== 'string') return
    if (playerStateIn(data) === ended) action()
  }
  window.addEventListener('message', onMessage)
  return () => window.removeEventListener('message', onMessage)
}

function playerStateIn(message: string): unknown {
  try {
    const { info } = JSON.parse(message)
    return info?.playerState
  } catch {
    return undefined
  }
}
