import type { IconName } from '../ui/icons/icons'
import { StateMessage } from '../ui/states/StateMessage'

/** Keeps the place of a section that isn't built yet. */
export const SectionPlaceholder = ({ icon, name }: { icon: IconName; name: string }) => (
  <StateMessage icon={icon} title={name} />
)
