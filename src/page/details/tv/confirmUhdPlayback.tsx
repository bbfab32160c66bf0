/*
 * Holds back a 4K film on the TV layout until the viewer has answered a notice. confirmUhdPlayback
 * awaits the dialog, whose two buttons pass their answer to the close callback, and that answer
 * becomes the result of the promise. The caller must await it before starting playback.
 */
import type { StreamItem } from '../../../core/catalog'
import { isUhdVersion } from '../../../core/titles/quality'
import { FocusScope, FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { openDialog } from '../../ui/routes'
import { windowLayout } from '../../window/layout'
import styles from './confirmUhdPlayback.module.css'

/**
 * On the TV, asks before playing a 4K version, because some TVs can't keep up with it. Returns whether to play the
 * film: always true for other versions, and on phones and tablets.
 */
export async function confirmUhdPlayback(film: StreamItem): Promise<boolean> {
  if (!windowLayout.layout.tvLayout || !isUhdVersion(film)) return true
  const goesOn = await openDialog<boolean>(close => <UhdNoticeDialog close={close} />, {
    dismissible: false,
    label: 'Reproducción 4K',
  })
  // A dialog that ends without an answer counts as a refusal: true stays true, whereas false and
  // undefined both give false.
  return goesOn === true
}

const UhdNoticeDialog = ({ close }: { close: (goesOn: boolean) => void }) => (
  <FocusScope className={styles.notice}>
    <h2 className={styles.title}>
      <Icon name="live" size={20} />
      REPRODUCCIÓN 4K
    </h2>
    <p className={styles.reason}>
      Algunos Android TV no reproducen contenido 4K de forma estable por limitaciones del dispositivo o de la
      conexión, no por un fallo del reproductor.
    </p>
    <p className={styles.advice}>
      Si notas tirones o el audio desincronizado, vuelve atrás y elige otra versión (1080p / FHD) en «En tu
      catálogo».
    </p>
    <div className={styles.buttons}>
      <UhdNoticeButton
        label="tv_4k_notice_continue"
        text="Continuar en 4K"
        primary
        onSelect={() => close(true)}
      />
      <UhdNoticeButton label="tv_4k_notice_cancel" text="Elegir otra versión" onSelect={() => close(false)} />
    </div>
  </FocusScope>
)

interface ButtonProps {
  label: string
  text: string
  primary?: boolean
  onSelect: () => void
}

/**
 * The primary button takes the focus when the notice opens, so pressing OK right away continues in
 * 4K. selectKeys accepts no key but OK. The second button leaves primary out, and so gets neither
 * the focus nor the primary style.
 */
const UhdNoticeButton = ({ label, text, primary = false, onSelect }: ButtonProps) => (
  <FocusTarget
    label={label}
    className={`${styles.button} ${primary ? styles.primary : ''}`}
    autofocus={primary}
    selectKeys={({ key }) => key === 'ok'}
    onSelect={onSelect}
  >
    {text}
  </FocusTarget>
)
