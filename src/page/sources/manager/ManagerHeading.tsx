/*
 * Draws the heading at the top of a manager page: a back button, if there is somewhere to go, and
 * the section heading, which is centred except in the TV layout.
 */
import type { ComponentProps } from 'react'
import { SectionHeading } from '../../ui/brand/SectionHeading'
import { type FocusNode, FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { useDeviceLayout } from '../../window/layout'
import styles from './ManagerHeading.module.css'

interface Props extends Pick<ComponentProps<typeof SectionHeading>, 'overline' | 'title' | 'subtitle'> {
  /** Undefined if there is no way back from here. */
  onBack: (() => void) | undefined
  /**
   * Belongs to the back button, so it isn't rendered while `onBack` is undefined.
   */
  node: FocusNode
}

export const ManagerHeading = ({ onBack, node, ...heading }: Props) => {
  const { tvLayout } = useDeviceLayout()
  return (
    <div className={styles.heading} data-back={onBack && ''}>
      {onBack && (
        <FocusTarget className={styles.back} node={node} aria-label="Volver" onSelect={onBack}>
          <Icon name="back" size={22} />
        </FocusTarget>
      )}
      <SectionHeading {...heading} centred={!tvLayout} />
    </div>
  )
}
