import { observer } from 'mobx-react-lite'
import { maskUrlCredentials } from '../../../core/addresses/maskUrlCredentials'
import type { ContentKind, IptvProvider } from '../../../core/catalog'
import { sourceIcon } from '../../sources/manager/sourceIcon'
import { Icon } from '../../ui/icons/Icon'
import { curves } from '../../ui/motion'
import { useCountUp } from '../../ui/progress/useCountUp'
import { ImportStatusDot } from '../../ui/states/ImportStatusDot'
import { useAppObjects, useCatalog } from '../../window/AppObjects'
import { formatCount } from '../../window/language'
import { daysLeft, expiryText, expiryTone } from './accountExpiry'
import styles from './lists.module.css'
import type { SettingsLists } from './SettingsLists'
import { formatSyncStatus } from './syncText'
import { useAccountExpiry } from './useAccountExpiry'

interface Props {
  lists: SettingsLists
  provider: IptvProvider
}

/** Source, contents and expiry date of the active list. */
export const ActiveList = observer(({ lists, provider }: Props) => {
  const { isImporting } = useAppObjects().imports
  const expiresAt = useAccountExpiry(lists, provider)
  const sync = formatSyncStatus(provider)
  return (
    <div className={styles.active}>
      <Icon name={sourceIcon(provider.isM3u)} size={20} color="var(--accent-text)" />
      <div className={styles.facts}>
        <div className={styles.heading}>
          <span className={styles.name}>Lista activa: {provider.name}</span>
          <ImportStatusDot
            importing={isImporting}
            tooltip={isImporting ? 'Cargando biblioteca…' : 'Sin importación en curso'}
          />
        </div>
        <div className={styles.source}>{sourceText(provider)}</div>
        <div className={styles.small}>
          TV <Count kind="live" /> · Movies <Count kind="movies" /> · Series <Count kind="series" />
        </div>
        {expiresAt !== undefined && (
          <div className={styles.expiry} data-tone={expiryTone(daysLeft(expiresAt))}>
            {expiryText(expiresAt)}
          </div>
        )}
        {sync && <div className={styles.small}>{sync}</div>}
      </div>
    </div>
  )
})

const rolling = { ms: 800, curve: curves.easeOut }

const Count = observer(({ kind }: { kind: ContentKind }) => (
  <span>{formatCount(useCountUp(useCatalog().overview.of(kind).count, rolling))}</span>
))

/** The list's address with any credentials masked. For an Xtream account, the user name follows. */
function sourceText({ isM3u, m3uUrl, xtreamBaseUrl, xtreamUser }: IptvProvider): string {
  if (isM3u) return m3uUrl ? maskUrlCredentials(m3uUrl) : 'M3U sin URL'
  return `${maskUrlCredentials(xtreamBaseUrl ?? '')} · ${xtreamUser ?? ''}`
}
