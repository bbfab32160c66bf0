import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout } from '../../window/layout'
import { useAppResumed } from '../../window/platform/appLifecycle'
import { ClipboardKeyOffer } from '../ClipboardKeyOffer'
import styles from './AiKeySetupSheet.module.css'
import { KeyView } from './KeyView'
import type { SheetProps } from './SheetProps'
import { TvKeyView } from './TvKeyView'

/**
 * Lets the user paste or type a key. On a TV, the key is sent from a phone or tablet instead, if both can use the same
 * cloud service.
 */
export const AiKeySetupSheet = observer((props: SheetProps) => {
  const { tvLayout } = useDeviceLayout()
  const { device } = useAppObjects()
  const [clipboardKey] = useState(() => new ClipboardKeyOffer(device))
  useAppResumed(() => void clipboardKey.offer())
  return (
    <div className={styles.sheet}>
      {tvLayout && props.canHandOver ? <TvKeyView {...props} /> : <KeyView {...props} />}
    </div>
  )
})
