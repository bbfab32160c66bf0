/*
 * Renders a gallery column of live-channel tiles, two preview panels and four buttons for the
 * parental and access dialogs. The tiles and panels get fixed props, one set per look, and their
 * callbacks only show their own names. The buttons run the imported dialog functions, and the
 * first three put the awaited answer in a snack bar. The biometric prompt and the access sheet are
 * handed the same in-memory device, which lives in component state, so its count of wrong codes
 * lasts as long as the section stays mounted.
 */
import { useState } from 'react'
import { newStreamItem } from '../../../core/catalog'
import { ChannelTile } from '../../live/ChannelTile'
import { LivePreviewPanel } from '../../live/LivePreviewPanel'
import { authenticateWithBiometrics } from '../../parental/authenticateWithBiometrics'
import { showParentalPinDialog } from '../../parental/showParentalPinDialog'
import { openAccessInfoSheet } from '../../player/AccessInfoSheet'
import { FocusNodePool } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { showSnackBar } from '../../ui/routes'
import type { AppObjects } from '../../window/AppObjects'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { samples } from '../samples'
import { told } from '../told'

/** A device that unlocks with the code 2580, and reports a lockout after two wrong codes. */
function sampleDevice() {
  // Held in the closure, so each call of `sampleDevice` starts its own count. A right code does
  // not set it back to zero.
  let wrongCodes = 0
  const deviceLock = {
    isEnrolled: async () => true,
    isLockedOut: async () => wrongCodes > 1,
    // The right code short-circuits and counts nothing. Any other code raises the count first, and
    // the negation of a number of at least 1 is false: the first wrong code gives 1 and is
    // refused, the second gives 2, from which point `isLockedOut` answers true.
    opensWith: async (code: string) => code === '2580' || !++wrongCodes,
  }
  const platform = { deviceLock, webPages: async () => ({ vpn: 'https://vpn.example' }), openExternal }
  // Only `platform` exists on this device. The cast silences the type checker, so code that reads
  // another member of `device` gets undefined at run time.
  return { device: { platform } } as unknown as Pick<AppObjects, 'device'>
}

/**
 * Shows the address instead of leaving the gallery. `sampleDevice` may refer to it before this
 * line because it is first called during a render, when the module has been evaluated.
 */
const openExternal = async (address: string) => showSnackBar(address)

const tell = async (answer: Promise<unknown>) => showSnackBar(String(await answer))

/**
 * Uses the sample's name as its `url` too, so samples need distinct names wherever the address
 * identifies a channel. The position is 0 unless given; the tile captioned "begun" passes 1800
 * seconds, which is 30 minutes.
 */
const channel = (sample: { name: string; logo: string | null }, positionInSeconds = 0) =>
  newStreamItem({ ...sample, url: sample.name, categoryName: '', positionInSeconds })

export const Live = () => {
  const [nodes] = useState(() => new FocusNodePool('channel'))
  // Passed uncalled, so that React runs it once as the initializer; calling it here would build a
  // device on every render.
  const [app] = useState(sampleDevice)
  // The two flags are defaults: a tile that sets `isFavorite` or `isPreviewed` after the spread
  // overrides them.
  const tile = (index: number) => ({
    ...told('onSelect', 'onHold'),
    node: nodes.nodeAt(index),
    index,
    isFavorite: false,
    isPreviewed: false,
  })
  const panel = told('onFullScreen', 'onClose')
  return (
    <div className={styles.column}>
      <div className={styles.tiles}>
        <Show className={styles.channel} caption="favourite">
          <ChannelTile {...tile(0)} channel={channel(samples.mirador)} isFavorite />
        </Show>
        <Show className={styles.channel} caption="previewed">
          <ChannelTile {...tile(1)} channel={channel(samples.tramo)} isPreviewed />
        </Show>
        <Show className={styles.channel} caption="begun">
          <ChannelTile {...tile(2)} channel={channel(samples.kanto, 1800)} />
        </Show>
        <Show className={styles.channel} caption="no logo">
          <ChannelTile {...tile(3)} channel={channel(samples.regional)} />
        </Show>
      </div>
      <div className={styles.halves}>
        <div style={{ height: 180 }}>
          <LivePreviewPanel
            {...panel}
            channel={channel(samples.tramo)}
            picture={{ phase: 'loading', isRadio: false, isStalled: false, accountError: undefined }}
          />
        </div>
        <div style={{ height: 180 }}>
          <LivePreviewPanel
            {...panel}
            channel={channel(samples.regional)}
            picture={{ phase: 'failed', isRadio: false, isStalled: false, accountError: undefined }}
          />
        </div>
      </div>
      <div className={styles.states}>
        <FormActionButton label="PIN" onSelect={() => tell(showParentalPinDialog('PIN Parental'))} />
        <FormActionButton
          label="PIN nuevo"
          onSelect={() => tell(showParentalPinDialog('Crear PIN Parental', { confirm: true }))}
        />
        <FormActionButton
          label="Huella"
          onSelect={() => tell(authenticateWithBiometrics(app, 'Desbloquea el acceso a Ajustes'))}
        />
        <FormActionButton label="Señal" onSelect={() => openAccessInfoSheet(app)} />
      </div>
    </div>
  )
}
