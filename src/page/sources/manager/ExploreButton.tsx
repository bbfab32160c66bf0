import type { FocusNode } from '../../ui/focus'
import { TextButton } from '../../ui/forms/TextButton'
import type { PlaylistManager } from './PlaylistManager'

/** The way into the player for users without a list at hand. */
export const ExploreButton = ({ manager, node }: { manager: PlaylistManager; node: FocusNode }) => (
  <TextButton
    tone="quiet"
    label="Explorar sin lista por ahora"
    onSelect={manager.confirmExploreWithoutList}
    node={node}
  />
)
