import { observer } from 'mobx-react-lite'
import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import { StateMessage } from '../ui/states/StateMessage'
import { GuidePanel } from './GuidePanel'
import type { LivePreview } from './LivePreview'
import { LivePreviewPanel } from './LivePreviewPanel'
import styles from './LiveSidePanel.module.css'

interface Props {
  screen: CatalogScreenState
  preview: LivePreview
}

/** Panel next to the channels on tablets in landscape, with the preview and the guide of the chosen channel. */
export const LiveSidePanel = observer(({ screen, preview }: Props) => (
  <div className={styles.size}>
    <div className={styles.pane}>
      <div className={styles.preview}>
        {preview.channel ? (
          <LivePreviewPanel
            channel={preview.channel}
            picture={preview.picture}
            onFullScreen={preview.watch}
            onClose={preview.stop}
          />
        ) : (
          <div className={styles.nothing}>
            <StateMessage icon="live" title="Selecciona un canal" text="Toca un canal para previsualizarlo" />
          </div>
        )}
      </div>
      <GuidePanel screen={screen} preview={preview} />
    </div>
  </div>
))
