/*
 * Renders two columns of focusable boxes with which a test can move the focus, press buttons
 * briefly or long, and open a page with a dialog on top. The letters log their own label, while
 * the page and the dialog log the result they were closed with. One focus node, `late`, gets its
 * element only after a delay.
 */
import { useState } from 'react'
import {
  FocusNode,
  FocusScope,
  FocusTarget,
  focusAfterFrame,
  onKeys,
  TvFocusHighlight,
} from '../../src/page/ui/focus'
import { openDialog, openPage } from '../../src/page/ui/routes'

/** What happened, for the test to read. */
const log: string[] = []
// The window shares the array itself, so entries pushed later are visible to the test without
// assigning it again.
Object.assign(window, { log })

/** Two columns of buttons; the right one is left with Left only. */
export function Columns() {
  const [side] = useState(() => new FocusNode('side'))
  // Exists from the first render, although its element is drawn only once `shown` is true.
  const [late] = useState(() => new FocusNode('late'))
  const [shown, show] = useState(false)
  const box = { width: 120, height: 40, background: '#333', borderRadius: 8 }
  return (
    <div style={{ display: 'flex', gap: 40, padding: 40 }}>
      <FocusScope label="main" onKey={onKeys({ right: () => side.focus() })}>
        {['a', 'b', 'c'].map(label => (
          <TvFocusHighlight key={label} label={label} borderRadius={8} onSelect={() => log.push(label)}>
            <div style={box}>{label}</div>
          </TvFocusHighlight>
        ))}
        <FocusTarget
          label="page"
          style={box}
          onSelect={() =>
            openPage<string>(close => <Second close={close} />).then(result => log.push(`page ${result}`))
          }
        />
        <FocusTarget
          label="wait"
          style={box}
          onSelect={() => {
            // On the first selection no element has this node yet: it appears about 100 ms later,
            // so the request comes before its target. On later selections the target is already
            // there.
            late.focus()
            setTimeout(() => show(true), 100)
          }}
        />
      </FocusScope>
      <FocusScope node={side} onKey={onKeys({ left: () => focusAfterFrame(late, side) })}>
        {['x', 'y'].map(label => (
          <FocusTarget
            key={label}
            label={label}
            style={box}
            onSelect={() => log.push(label)}
            onLongPress={() => log.push(`long ${label}`)}
          />
        ))}
        {shown && <FocusTarget node={late} style={box} />}
      </FocusScope>
    </div>
  )
}

/**
 * `close` ends the page and `answer` only the dialog above it, so after `yes` logs `dialog true`
 * the page still has to be closed with `done`, which logs `page done`. `ask` has the autofocus
 * although it comes second.
 */
function Second({ close }: { close: (result?: string) => void }) {
  return (
    <div>
      <FocusTarget label="done" onSelect={() => close('done')}>
        done
      </FocusTarget>
      <FocusTarget
        label="ask"
        autofocus
        onSelect={() =>
          openDialog<boolean>(answer => (
            <FocusTarget label="yes" onSelect={() => answer(true)}>
              yes
            </FocusTarget>
          )).then(result => log.push(`dialog ${result}`))
        }
      >
        ask
      </FocusTarget>
    </div>
  )
}
