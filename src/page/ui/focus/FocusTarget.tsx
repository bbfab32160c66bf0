import type { HTMLAttributes } from 'react'
import { type FocusTargetOptions, useFocusTarget } from './useFocusTarget'

/** Without those that the target needs for itself. */
type Attributes = Omit<HTMLAttributes<HTMLDivElement>, 'onSelect' | keyof ReturnType<typeof useFocusTarget>>

/**
 * Something that can have the focus and be chosen with OK, finger or mouse. It is a plain box and no native button,
 * because that would click a second time by itself. Style it with `:focus`, `:is(:active, [data-down])`
 * and, where OK can be held, `[data-pressed]`.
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
