/*
 * Shows a QR code and a typed code for linking a phone, and follows the list until it is imported.
 * The screen creates one `ListReception` and shows it for as long as it is mounted. The
 * reception's stage decides what `Status` draws, which step `HowItWorks` marks and which button
 * gets the focus. An import covers the page with an overlay, and a successful one ends in
 * `onProviderReceived`.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { typedAddress } from '../../../core/addresses/typedAddress'
import type { IptvProvider } from '../../../core/catalog'
import { BackHeader } from '../../account/codes/BackHeader'
import { CodeView } from '../../account/codes/CodeView'
import { QrCode } from '../../account/codes/QrCode'
import { GlowBackdrop } from '../../ui/brand/GlowBackdrop'
import { FocusNode, FocusScope, focusAfterFrame, TvFocusHighlight } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { IntroPanes, IntroRow } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { replaceSnackBar } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout } from '../../window/layout'
import { RunningImportOverlay } from '../imports/ImportProgressOverlay'
import { ListReception } from './ListReception'
import styles from './TvPairingScreen.module.css'

interface Props {
  /** Address where phones find the linking pages. */
  linkPage: string
  onProviderReceived: (provider: IptvProvider) => void
  onBack: () => void
}

/** Shows a code for sending a list from a phone, so that nobody has to type with the remote. */
export const TvPairingScreen = observer(({ linkPage, onProviderReceived, onBack }: Props) => {
  const { device, imports, setupGate } = useAppObjects()
  const { tvLayout } = useDeviceLayout()
  // Kept in state so that the nodes stay the same objects across renders; new ones would lose the
  // focus.
  const [nodes] = useState(() => ({
    screen: new FocusNode('pairing'),
    back: new FocusNode('pairing_back'),
    retry: new FocusNode('pairing_retry'),
  }))
  // Created once per mounted screen, so it keeps the services and the `onProviderReceived` of the
  // first render.
  const [reception] = useState(
    () =>
      new ListReception({
        handOvers: device.account.handOvers,
        imports,
        setupGate,
        // Called only after the user has left, when this screen can no longer show the text
        // itself.
        tellError: text => replaceSnackBar(text, { error: true }),
        onProviderReceived,
      }),
  )
  // `show` returns its own clean-up, which React runs on unmounting: it ends the code and sends
  // later import errors to the snack bar.
  useEffect(() => reception.show(), [reception])
  const { stage } = reception
  // Asks the app's shared importer, not the reception, so an import started elsewhere covers the
  // page too.
  const isCovered = imports.isImporting
  // The retry button exists only in these two stages. In the others the back button is the target.
  const goal = stage === 'expired' || stage === 'error' ? nodes.retry : nodes.back
  // Moves the focus when the target changes and again when the overlay goes away. Going from
  // waiting to importing keeps the same target, so that change alone doesn't move it.
  useEffect(() => {
    if (tvLayout && !isCovered) focusAfterFrame(goal)
  }, [tvLayout, isCovered, goal])

  // Both layouts place this same element, the TV beside the steps and other devices below a
  // header.
  const status = <Status reception={reception} linkPage={linkPage} retry={nodes.retry} onBack={onBack} />
  return (
    <main className={styles.screen}>
      <GlowBackdrop tvLayout={tvLayout} />
      <FocusScope node={nodes.screen} className={styles.content} inert={isCovered}>
        {tvLayout ? (
          <IntroPanes tv className={styles.panes} intro={<HowItWorks stage={stage} />}>
            <div className={styles.task}>
              <TvFocusHighlight
                className={styles.back}
                borderRadius={12}
                intensity="soft"
                node={nodes.back}
                onSelect={onBack}
              >
                <div className={styles.backLabel}>
                  <Icon name="back" size={16} />
                  Volver
                </div>
              </TvFocusHighlight>
              {status}
            </div>
          </IntroPanes>
        ) : (
          <>
            <BackHeader
              title="Añadir lista desde móvil"
              subtitle="Escanea el QR con tu móvil o tablet"
              onBack={onBack}
            />
            {status}
          </>
        )}
      </FocusScope>
      <RunningImportOverlay message="Importando tu lista…" onSendToBack={onBack} />
    </main>
  )
})

const steps = [
  ['Genera el código', 'Listo — código creado automáticamente'],
  ['Escanea el QR', 'Con la cámara de tu móvil o tablet'],
  ['Introduce tus datos', 'En el móvil — sin escribir con el mando'],
  ['La TV se sincroniza', 'Automático, sin teclear nada más'],
] as const

const HowItWorks = ({ stage }: { stage: ListReception['stage'] }) => {
  // Steps count from 1. While waiting, step 1 is done and step 2 is current; during the import,
  // steps 1 and 2 are done and step 3 is current. With 0, after an error or expiry, all four count
  // as later.
  const current = stage === 'waiting' ? 2 : stage === 'importing' ? 3 : 0
  return (
    <>
      <h1 className={styles.title}>Añade tu lista desde el móvil</h1>
      <h2 className={styles.overline}>CÓMO FUNCIONA</h2>
      {steps.map(([title, text], index) => {
        const step = index + 1
        const state = step < current ? 'done' : step === current ? 'current' : 'later'
        return (
          <div key={title} className={styles.step} data-state={state}>
            <IntroRow
              icon={state === 'done' ? <Icon name="done" /> : <b>{step}</b>}
              title={title}
              subtitle={text}
            />
          </div>
        )
      })}
    </>
  )
}

interface StatusProps {
  reception: ListReception
  linkPage: string
  retry: FocusNode
  onBack: () => void
}

/**
 * Draws the part of the page that depends on the stage. What remains after the two early returns
 * is 'expired' or 'error'. An expired code gets a fixed text, an error the reception's own. The
 * button on the `retry` node goes back in both cases, and opening the screen again requests the
 * new code.
 */
const Status = observer(({ reception, linkPage, retry, onBack }: StatusProps) => {
  const { stage, error } = reception
  if (stage === 'waiting') return <QrPanel reception={reception} linkPage={linkPage} />
  if (stage === 'importing') {
    return (
      <section className={styles.status} role="status">
        <ProgressRing />
        <h2>Recibiendo datos…</h2>
        <p>Guardando el proveedor en tu dispositivo</p>
      </section>
    )
  }
  const isExpired = stage === 'expired'
  return (
    <section className={styles.status} role="alert">
      <Icon name={isExpired ? 'waiting' : 'error'} size={40} color="var(--accent)" />
      <h2>{isExpired ? 'El código ha expirado' : error}</h2>
      {isExpired && <p>{'Vuelve atrás y abre esta pantalla\nde nuevo para generar un código nuevo.'}</p>}
      <div className={styles.retry}>
        <FormActionButton
          label="Volver"
          node={retry}
          variant={isExpired ? 'filled' : 'outlined'}
          onSelect={onBack}
        />
      </div>
    </section>
  )
})

/**
 * Ten minutes. It also fills the countdown until the first code arrives.
 */
const lifeSeconds = 600

/**
 * Reads the code's state itself, so a tick of the countdown redraws this panel while the
 * components above depend only on the stage and error. The waiting text pulses with the seconds:
 * it is dim at 599 and normal at 598.
 */
const QrPanel = observer(({ reception, linkPage }: Pick<StatusProps, 'reception' | 'linkPage'>) => {
  const { state } = reception.code
  // The stage can be 'waiting' before the code's phase is. The code is then empty, and a progress
  // ring takes the place of the QR code.
  const { code, secondsLeft } = state.phase === 'waiting' ? state : { code: '', secondsLeft: lifeSeconds }
  return (
    <section className={styles.panel}>
      <div className={styles.qrFrame}>
        <div className={styles.qr}>
          {code ? <QrCode text={`${linkPage}/vincular?code=${code}`} /> : <ProgressRing color="#000" />}
        </div>
      </div>
      <p className={styles.where}>
        O escribe este código en
        <b>{typedAddress(linkPage)}/vincular</b>
      </p>
      <CodeView code={code} secondsLeft={secondsLeft} caption="Expira en" lifeSeconds={lifeSeconds} />
      <p className={styles.waiting} data-dim={secondsLeft % 2 === 1 || undefined}>
        Esperando que escanees desde el móvil…
      </p>
    </section>
  )
})
