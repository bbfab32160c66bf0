import type { ReactNode } from 'react'
import { type FocusNode, TvFocusHighlight } from '../focus'
import { ProgressRing } from '../states/ProgressRing'
import styles from './RecommendedOptionButton.module.css'

interface RecommendedOptionButtonProps {
  leading: ReactNode
  title: string
  onSelect: () => void
  height: number | string
  node?: FocusNode
  loading?: boolean
  autofocus?: boolean
}

/** The option recommended to most users, shown above the others. */
export const RecommendedOptionButton = ({ loading, ...button }: RecommendedOptionButtonProps) => (
  <TvFocusHighlight
    className={styles.place}
    borderRadius={14}
    node={button.node}
    label={button.title}
    onSelect={button.onSelect}
    disabled={loading}
    autofocus={button.autofocus}
    intensity="soft"
  >
    <div className={styles.button} style={{ height: button.height }}>
      {loading ? (
        <ProgressRing size={22} color="#fff" label={button.title} />
      ) : (
        <>
          {button.leading}
          <span>
            <b>{button.title}</b>
            <small>Recomendado</small>
          </span>
        </>
      )}
    </div>
  </TvFocusHighlight>
)
