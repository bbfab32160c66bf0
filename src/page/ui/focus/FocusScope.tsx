import { type HTMLAttributes, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { handleKeysAt } from './dispatch'
import { FocusNode, settleAwaitedFocus } from './FocusNode'
import type { KeyHandler } from './keys'
import { registerScope } from './scopes'

type Attributes = Omit<HTMLAttributes<HTMLDivElement>, 'hidden'>

interface Props extends Attributes {
  /** The screen's node for this scope: `node.focus()` returns to the last focused child. */
  node?: FocusNode
  label?: string
  /** Called for keys that nothing inside has handled. */
  onKey?: KeyHandler
  /** Invisible, but keeps its state and scroll positions. Nothing inside can have the focus. */
  hidden?: boolean
  /** Lets an arrow key leave the scope if there is no further target inside. */
  open?: boolean
}

/**
 * A part of the screen that the arrows don't leave: they move to the nearest target inside. To let the user out, handle
 * a key in `onKey` or set `open`. The scope remembers its last focused child.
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
  // A focus request for something inside may have waited for the scope to be shown.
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
