import type { ComponentProps, ReactNode } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { shownName } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { TvSheetOptionRow } from '../../ui/dialogs'
import { FocusScope } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { type Close, openDialog } from '../../ui/routes'
import styles from './TvActionSheet.module.css'

export interface SheetOption
  extends Pick<ComponentProps<typeof TvSheetOptionRow>, 'icon' | 'label' | 'iconColor'> {
  /** Runs after the sheet has closed and the focus has returned. */
  action?: () => void
}

interface Sheet {
  /** For screen readers. */
  name: string
  header: ReactNode
  width: number
  options: readonly SheetOption[]
  tone: 'ivory' | 'accent'
}

/** Shows the possible actions for an item or group, and runs the chosen one. */
export async function openActionSheet({ name, ...sheet }: Sheet): Promise<void> {
  const chosen = await openDialog<SheetOption>(close => <TvActionSheet {...sheet} close={close} />, {
    label: name,
  })
  chosen?.action?.()
}

const TvActionSheet = ({
  header,
  width,
  options,
  tone,
  close,
}: Omit<Sheet, 'name'> & { close: Close<SheetOption> }) => (
  <FocusScope label="tv_sheet" className={styles.sheet} style={{ width }}>
    {header}
    {options.map((option, index) => (
      <TvSheetOptionRow
        key={option.label}
        icon={option.icon}
        label={option.label}
        iconColor={option.iconColor}
        autofocus={index === 0}
        tone={tone}
        onSelect={() => close(option)}
      />
    ))}
  </FocusScope>
)

/** Heading with an item's name, group and picture: the logo of a channel, the poster of a film or series. */
export const SheetItemHeader = ({ item, icon }: { item: StreamItem; icon: IconName }) => (
  <div className={styles.item}>
    <div className={styles.picture} data-wide={item.type === 'live' || undefined}>
      <Artwork
        src={item.logo ?? undefined}
        fit={item.type === 'live' ? 'contain' : 'cover'}
        widest={240}
        fallback={<Icon name={icon} size={18} />}
      />
    </div>
    <div>
      <p className={styles.title}>{shownName(item)}</p>
      {item.categoryName && <p className={styles.group}>{item.categoryName}</p>}
    </div>
  </div>
)

export const SheetGroupHeader = ({ name, icon }: { name: string; icon: IconName }) => (
  <div className={styles.groupHeader}>
    <Icon name={icon} size={18} />
    <p className={styles.title}>{name}</p>
  </div>
)
