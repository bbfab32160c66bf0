import { type HTMLAttributes, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { handleKeysAt } from './dispatch'
import { FocusNode, settleAwaitedFocus } from './FocusNode'
import type { KeyHandler } from './keys'
import { registerScope } from './scopes'

type Attributes = Omit<HTMLAttributes<HTMLDivElement>, 'hidden'>

interface Props extends Attributes {
  /** The screen's node for this scope: `node.focus()` returns to the child that had the focus last. */
  node?: FocusNode
  label?: string
  /** Keys that nothing inside has used up. */
  onKey?: KeyHandler
  /** Kept but not shown: can't take the focus, keeps its state and its scroll positions. */
  hidden?: boolean
  /** An arrow that finds nothing further inside goes on to what is around. */
  open?: boolean
}

/**
 * A part of the screen that the arrows don't leave by themselves: they go to the nearest target inside. What leads
 * out is said in `onKey`. The scope remembers its last focused child.
 */
export function FocusScope({
  node,
  label = '',
  onKey,
  hidden = false,
  open = false,
  inert = false,
  style,
  ...attributes
}: Props) {
  const [own] = useState(() => new FocusNode(label))
  const used = node ?? own
  const latestKey = useRef(onKey)
  latestKey.current = onKey

  const ref = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return
      const undo = [
        registerScope(element, open),
        handleKeysAt(element, press => latestKey.current?.(press) ?? false),
        used.attach(element),
      ]
      return () => {
        for (const step of undo) step()
      }
    },
    [used, open],
  )
  // A request for something in here may have waited for the scope to be shown.
  const closed = hidden || inert
  useLayoutEffect(() => {
    if (!closed) settleAwaitedFocus()
  }, [closed])

  return (
    <div
      {...attributes}
      ref={ref}
      tabIndex={-1}
      data-focus={used.label || label}
      inert={closed}
      style={hidden ? { ...style, visibility: 'hidden', contentVisibility: 'hidden' } : style}
    />
  )
}
