import { observer } from 'mobx-react-lite'
import { useDeviceLayout } from '../../window/layout'
import styles from './AiKeySetupSheet.module.css'
import { KeyView } from './KeyView'
import type { SheetProps } from './SheetProps'
import { TvKeyView } from './TvKeyView'

/** Phones and tablets take a key that is pasted, a TV gets it from one of them. */
export const AiKeySetupSheet = observer((props: SheetProps) => {
  const { tvLayout } = useDeviceLayout()
  return <div className={styles.sheet}>{tvLayout ? <TvKeyView {...props} /> : <KeyView {...props} />}</div>
})
