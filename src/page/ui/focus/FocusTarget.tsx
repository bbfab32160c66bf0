import type { HTMLAttributes } from 'react'
import { type FocusTargetOptions, useFocusTarget } from './useFocusTarget'

/** All attributes except those that the target sets itself. */
type Attributes = Omit<HTMLAttributes<HTMLDivElement>, 'onSelect' | keyof ReturnType<typeof useFocusTarget>>

/**
 * Something that can have the focus and be selected with OK, finger or mouse. It is a plain box, because a native
 * button would add a second click. Style it with `:focus`, `:is(:active, [data-down])` and, if OK can be held,
 * `[data-pressed]`.
 */
export function FocusTarget({
  node,
  label,
  onSelect,
  selectKeys,
  onLongPress,
  onKey,
  onFocusChange,
  autofocus,
  scrollTo,
  disabled,
  skippedByTab,
  ...attributes
}: FocusTargetOptions & Attributes) {
  const target = useFocusTarget({
    node,
    label,
    onSelect,
    selectKeys,
    onLongPress,
    onKey,
    onFocusChange,
    autofocus,
    scrollTo,
    disabled,
    skippedByTab,
  })
  return <div role={onSelect || disabled ? 'button' : undefined} {...attributes} {...target} />
}
