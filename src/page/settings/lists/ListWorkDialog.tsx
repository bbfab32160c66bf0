import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { IptvProvider } from '../../../core/catalog'
import { StopImportButton } from '../../sources/imports/ImportProgressOverlay'
import { FocusScope, onKeys } from '../../ui/focus'
import { CrossFade } from '../../ui/motion'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import styles from './ListWorkDialog.module.css'
import type { ListWork } from './SettingsLists'

interface Props {
  work: Promise<unknown>
  kind: ListWork
  provider: IptvProvider
  close: () => void
}

/** Shows that a list is being activated, reloaded or deleted, until `work` ends. Has a button to stop an import. */
export const ListWorkDialog = ({ work, kind, provider, close }: Props) => {
  useEffect(() => {
    work.then(close, close)
  }, [work, close])
  const { name } = provider
  return (
    <FocusScope className={styles.dialog} onKey={onKeys({ back: () => {} })}>
      <div className={styles.heading}>
        <ProgressRing size={20} />
        {kind === 'deletion' ? (
          <div>
            <span className={styles.name}>{`Borrando "${name}"…`}</span>
            <p className={styles.message}>Listas grandes pueden tardar un minuto.</p>
          </div>
        ) : (
          <b className={styles.name}>
            {kind === 'activation' ? `Cambiando a: ${name}` : `Recargando: ${name}`}
          </b>
        )}
      </div>
      {kind !== 'deletion' && <ListImport kind={kind} provider={provider} />}
    </FocusScope>
  )
}

/** Progress of switching to a list or reloading it. The percentage is only known if this requires an import. */
const ListImport = observer(({ kind, provider }: Pick<Props, 'kind' | 'provider'>) => {
  const { imports } = useAppObjects()
  // Stays true after the import, while the screens load the new items.
  const isKnown = imports.providerId === provider.id
  const message =
    (isKnown && imports.message) || (kind === 'reload' ? 'Conectando al servidor…' : 'Cambiando lista…')
  return (
    <>
      <CrossFade id={message} ms={220}>
        <p className={styles.message}>{message}</p>
      </CrossFade>
      <ProgressLine value={isKnown ? imports.progress : undefined} thickness={6} />
      {kind === 'activation' && <p className={styles.hint}>Listas grandes pueden tardar unos segundos</p>}
      {isKnown && imports.isImporting && (
        <div className={styles.stop}>
          <StopImportButton />
        </div>
      )}
    </>
  )
})
