import { observer } from 'mobx-react-lite'
import { FormActionButton, type TvButtonVariant } from '../ui/forms/FormActionButton'
import { useAppObjects } from '../window/AppObjects'
import { openTrailerDialog } from './openTrailerDialog'
import type { TitleMetadata } from './TitleMetadata'
import styles from './TrailerButton.module.css'

interface Props {
  metadata: TitleMetadata
  variant?: TvButtonVariant
}

/**
 * Opens the trailer. Reserves its space until it is known whether there is one, and renders nothing if there is none.
 */
export const TrailerButton = observer(({ metadata: { trailerKey }, variant = 'outlined' }: Props) => {
  const app = useAppObjects()
  if (trailerKey === null) return null
  return (
    <div className={styles.place}>
      {trailerKey && (
        <FormActionButton
          variant={variant}
          icon="trailer"
          label="VER TRÁILER"
          onSelect={() => void openTrailerDialog(app, trailerKey)}
        />
      )}
    </div>
  )
})
