import type { FocusNode } from '../../ui/focus'
import { RecommendedOptionButton } from '../../ui/forms/RecommendedOptionButton'
import { Icon } from '../../ui/icons/Icon'
import type { PlaylistManager } from './PlaylistManager'

export const ReceiveCard = ({ manager, node }: { manager: PlaylistManager; node: FocusNode }) => (
  <RecommendedOptionButton
    leading={<Icon name="qrCode" size={24} color="var(--accent)" />}
    title="Añadir lista · QR desde móvil"
    height={56}
    onSelect={manager.openReceiveFromPhone}
    node={node}
  />
)
