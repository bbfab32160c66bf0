import type { ReactNode } from 'react'
import { hapticMedium } from '../../ui/haptics'
import { Icon } from '../../ui/icons/Icon'
import { SwipeRow } from '../../ui/lists'
import styles from './LongPressGroupRow.module.css'

interface Props {
  onFilter: () => void
  children: ReactNode
}

/** A group's row that offers to create a filter when swiped left. It always slides back. */
export const LongPressGroupRow = ({ onFilter, children }: Props) => (
  <SwipeRow
    toward="left"
    behind={
      <div className={styles.filter}>
        <Icon name="filter" size={22} />
        Filtrar
      </div>
    }
    onSwiped={() => {
      hapticMedium()
      onFilter()
    }}
  >
    {children}
  </SwipeRow>
)
