import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import { openPlaylistManager } from '../../sources/manager/openPlaylistManager'
import type { IconName } from '../../ui/icons/icons'
import { CrossFade } from '../../ui/motion'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout } from '../../window/layout'
import type { CatalogScreenState } from './CatalogScreenState'
import styles from './NothingInSection.module.css'

/** Why a section is empty: a title, and an explanation for wide and for narrow windows. */
export type Reason = [title: string, long: string, short: string]

interface Props {
  screen: CatalogScreenState
  icon: IconName
  loading: string
  failed: string
  /**
   * Returns the reason why there are no items to show. Called only once everything has loaded. `hasItems` is true if
   * the provider has any items of this kind.
   */
  reason: (hasItems: boolean) => Reason
}

/** Says on phones and tablets why there are no items: still loading, failed, or the given reason. */
export const NothingInSection = observer((props: Props) => {
  const { catalog, imports } = useAppObjects()
  const isNarrow = useDeviceLayout().width < 760
  const explanation = useRef<ReactNode>(null)
  // Once there are items, the last explanation stays, because it is still fading out.
  if (!props.screen.items.length) explanation.current = explain(props, catalog, imports, isNarrow)
  return explanation.current
})

function explain(
  { screen, icon, loading, failed, reason }: Props,
  catalog: AppObjects['catalog'],
  imports: AppObjects['imports'],
  isNarrow: boolean,
): ReactNode {
  const { section, kind } = screen
  if (section.hasFailed) {
    const retry = { label: 'Reintentar', icon: 'refresh', onSelect: section.retry } as const
    return <StateMessage error icon="error" title={failed} action={retry} />
  }
  if (section.isLoading || section.isImporting || imports.isImporting) {
    return (
      <div className={styles.loading}>
        <ProgressRing size={28} />
        {loading}
      </div>
    )
  }
  const { activeProviderId, overview } = catalog
  // Right after a list was opened, its items haven't been counted yet.
  const isCounted = activeProviderId === undefined || overview.isLoaded
  const hasItems = !isCounted || overview.of(kind).count > 0
  const [title, long, short] = reason(hasItems)
  const add = {
    label: 'Añadir mi propia lista',
    icon: 'add',
    onSelect: () => void openPlaylistManager(),
  } as const
  return (
    <CrossFade id={title} ms={170} className={styles.place}>
      <div className={styles.message}>
        <StateMessage
          icon={icon}
          title={title}
          text={isNarrow ? short : long}
          action={hasItems ? undefined : add}
        />
        {!hasItems && (
          <p className={styles.caption}>
            Te llevaremos al gestor de listas para configurarla en menos de 1 minuto.
          </p>
        )}
      </div>
    </CrossFade>
  )
}
