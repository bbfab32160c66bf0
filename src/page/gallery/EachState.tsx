import { type ReactNode, useState } from 'react'
import { type FocusNode, FocusNodePool } from '../ui/focus'
import { Show } from './Show'

const states = [
  { state: 'plain', caption: 'plain' },
  { state: 'focus', caption: 'focused' },
  { state: 'press', caption: 'pressed' },
  { state: 'plain', caption: 'disabled' },
] as const

interface Props {
  children: (node: FocusNode, disabled: boolean) => ReactNode
  /** Omits the captions. Set this where a row above already shows them. */
  silent?: boolean
}

/** Shows its content four times: plain, focused, pressed and disabled. */
export const EachState = ({ children, silent }: Props) => {
  const [nodes] = useState(() => new FocusNodePool('state'))
  return states.map(({ state, caption }, index) => (
    <Show key={caption} state={state} caption={silent ? undefined : caption}>
      {children(nodes.nodeAt(index), caption === 'disabled')}
    </Show>
  ))
}
