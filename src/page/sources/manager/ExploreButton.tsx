import type { FocusNode } from '../../ui/focus'
import { TextButton } from '../../ui/forms/TextButton'
import type { PlaylistManager } from './PlaylistManager'

/** Lets the user into the app without adding a list. */
export const ExploreButton = ({ manager, node }: { manager: PlaylistManager; node: FocusNode }) => (
  <TextButton
    tone="quiet"
    label="Explorar sin lista por ahora"
    onSelect={manager.confirmExploreWithoutList}
    node={node}
  />
)
