/*
 * Shows one view for each state of a `TvLinking`: the camera while scanning, progress, success, an
 * error, or the two ways to enter a code. User actions call methods of that object, and its state
 * then selects the next view. The back header stays in every state, so the user can leave at any
 * time. The camera view lies outside the scrolling column that holds the other views.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { typedAddress } from '../../../core/addresses/typedAddress'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { TextButton } from '../../ui/forms/TextButton'
import { Icon } from '../../ui/icons/Icon'
import { openPage, replaceSnackBar } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import { BackHeader } from '../codes/BackHeader'
import { CodeField } from '../codes/CodeField'
import styles from './LinkTvScreen.module.css'
import { QrScanner } from './QrScanner'
import { TvLinking } from './TvLinking'

interface Props {
  /** Address where users find the linking pages. */
  linkPage: string
  /**
   * Called by the back button, and by the button that ends a successful linking.
   */
  onBack: () => void
}

/**
 * Both ways out close the page without a value, so callers don't learn from the result whether a
 * TV was linked.
 */
export const openLinkTv = (linkPage: string): Promise<void> =>
  openPage<void>(close => <LinkTvScreen linkPage={linkPage} onBack={() => close()} />)

/** For phones and tablets: links a TV to the account by the code shown in the TV's browser. */
export const LinkTvScreen = observer(({ linkPage, onBack }: Props) => {
  const { device } = useAppObjects()
  // Created once per opened screen, so a typed code and the current state survive renders, and
  // opening the screen again starts afresh.
  const [linking] = useState(() => new TvLinking(device.account.handOvers))
  return (
    <main className={styles.screen}>
      {linking.state === 'scanning' && <Scanning linking={linking} />}
      <BackHeader
        title="Vincular Smart TV"
        onBack={onBack}
        className={linking.state === 'scanning' ? styles.overCamera : undefined}
      />
      {linking.state !== 'scanning' && (
        <div className={styles.scroll}>
          <div key={linking.state} className={styles.column} data-state={linking.state}>
            <View linking={linking} linkPage={linkPage} onBack={onBack} />
          </div>
        </div>
      )}
    </main>
  )
})

/**
 * Needs no observer, as it only passes on handlers. They are passed detached from `linking`, so
 * `TvLinking` has to keep them bound.
 */
const Scanning = ({ linking }: { linking: TvLinking }) => {
  // A camera failure leads to the same place as the button for manual entry, with a message that
  // explains the change.
  const goOnWithoutCamera = () => {
    linking.stopScanning()
    replaceSnackBar('No se puede usar la cámara. Escribe el código.', { error: true })
  }
  return (
    <>
      <QrScanner onRead={linking.scanned} onFailure={goOnWithoutCamera} />
      <div className={styles.frame} />
      <div className={styles.aim}>
        <p>Apunta al QR que muestra tu TV</p>
        <TextButton label="Introducir código manualmente" onSelect={linking.stopScanning} />
      </div>
    </>
  )
}

/**
 * The parent keys the column by state, so each change mounts this view anew and its `autofocus`
 * button can take the focus.
 */
const View = observer(({ linking, linkPage, onBack }: Props & { linking: TvLinking }) => {
  switch (linking.state) {
    // Offers no button of its own, which leaves the header as the only control.
    case 'linking':
      return (
        <>
          <ProgressRing />
          <h2>Vinculando…</h2>
          <p>Enviando señal a tu TV</p>
        </>
      )
    case 'success':
      return (
        <>
          <Icon name="success" size={56} color="var(--owned)" />
          <h2>¡TV vinculada!</h2>
          <p>{'Tu Smart TV ha recibido la confirmación.\nYa está conectada a tu cuenta.'}</p>
          <FormActionButton label="Listo" onSelect={onBack} autofocus />
        </>
      )
    case 'error':
      return (
        <>
          <Icon name="error" size={56} color="var(--accent)" />
          <p className={styles.error} role="alert">
            {linking.error}
          </p>
          <FormActionButton label="Intentar de nuevo" onSelect={linking.retry} autofocus />
        </>
      )
    // Takes every state without a case above, so a state added to `TvLinking` shows the code entry
    // until it gets its own case.
    default:
      return <WaysIn linking={linking} linkPage={linkPage} />
  }
})

/**
 * Reads `code` and `canSubmit` itself, so typing updates this component. The button has no handler
 * until `canSubmit` is true, but the Enter key in the field calls `linking.submit` without that
 * check.
 */
const WaysIn = observer(({ linking, linkPage }: { linking: TvLinking; linkPage: string }) => (
  <>
    <div className={styles.info}>
      <Icon name="infoOutline" size={20} color="var(--accent)" />
      <p>
        Abre <b>{typedAddress(linkPage)}/tv</b> en el navegador de tu Smart TV y sigue las instrucciones.
      </p>
    </div>
    <h2 className={styles.way}>OPCIÓN A — Escanear QR</h2>
    <FormActionButton label="Escanear QR de la TV" icon="qrCode" variant="outlined" onSelect={linking.scan} />
    <h2 className={styles.way}>OPCIÓN B — Introducir código</h2>
    <CodeField value={linking.code} onChange={linking.type} onSubmit={linking.submit} hint="------" />
    <div className={styles.submit}>
      <FormActionButton label="Vincular TV" onSelect={linking.canSubmit ? linking.submit : undefined} />
    </div>
  </>
))
