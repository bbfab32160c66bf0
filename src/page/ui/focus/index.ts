export { hasMovedOn, listenToRemote, unlessTakenBack } from './dispatch'
export { FocusNode, FocusNodePool, focusAfterFrame } from './FocusNode'
export { FocusScope } from './FocusScope'
export { FocusTarget } from './FocusTarget'
export {
  firstHandler,
  type KeyActions,
  type KeyHandler,
  type KeyPress,
  onKeys,
  onText,
  type RemoteKey,
  textOfPress,
} from './keys'
export { longPressDelayMs, SelectKeyLongPress } from './SelectKeyLongPress'
export { type ShellScope, ShellScopeContext, useShellScope } from './ShellScope'
export { TvFocusHighlight, type TvFocusIntensity } from './TvFocusHighlight'
export { type FocusTargetOptions, useFocusTarget } from './useFocusTarget'
