/*
 * Gives tests a screen, pages, a dialog, a sheet and a snack bar to check where the focus goes
 * when something opens, closes or disappears. `Screen` opens a `Page`, from which the other kinds
 * can be reached. `open`, `ask` and `chooseInSheet` wait for a result and then log it, so the log
 * shows the order in which things closed. `Writing` stands apart, with just a text field.
 */
import { useState } from 'react'
import {
  FocusNode,
  FocusScope,
  FocusTarget,
  focusAfterFrame,
  hasMovedOn,
  onKeys,
  TvFocusHighlight,
} from '../../src/page/ui/focus'
import { FormField } from '../../src/page/ui/forms/FormField'
import {
  type Close,
  openDialog,
  openPage,
  openSheet,
  replacePage,
  replaceSnackBar,
} from '../../src/page/ui/routes'
import { log } from './log'

const box = { width: 110, height: 32, background: '#333', borderRadius: 8 }

/** A screen with two focus scopes: a menu on the left, and buttons on the right that open things. */
export function Screen() {
  const [menu] = useState(() => new FocusNode('menu'))
  const [side] = useState(() => new FocusNode('side'))
  // Can be asked for focus before it has an element, which is drawn only after `showLate`.
  const [late] = useState(() => new FocusNode('late'))
  // Holds the label of one removed button, not a set. Removing `open` and then `remove` therefore
  // brings `open` back.
  const [gone, remove] = useState('')
  const [lateShown, showLate] = useState(false)
  // Separate functions let the test choose the order, such as `focusLate` before or after
  // `showLate`. `removeOpener` can also be called while a page opened from that button is on top,
  // so that the button is gone when the page closes.
  Object.assign(window, {
    hasMovedOn,
    focusLate: () => late.focus(),
    focusLateOrSide: () => focusAfterFrame(late, side),
    showLate: () => showLate(true),
    removeOpener: () => remove('open'),
  })
  // The two inner scopes name only Right and Left in their handlers, so Back is left to this outer
  // one.
  return (
    <FocusScope label="screen" onKey={onKeys({ back: () => log('back on the screen') })}>
      <div style={{ display: 'flex', gap: 40, padding: 30 }}>
        <FocusScope node={menu} onKey={onKeys({ right: () => side.focus() })}>
          {['a', 'b', 'c'].map(label => (
            <TvFocusHighlight key={label} label={label} borderRadius={8} onSelect={() => log(label)}>
              <div style={box}>{label}</div>
            </TvFocusHighlight>
          ))}
          {lateShown && <FocusTarget node={late} style={box} />}
        </FocusScope>
        <FocusScope node={side} onKey={onKeys({ left: () => menu.focus() })}>
          {gone !== 'open' && <FocusTarget label="open" style={box} onSelect={() => open('page')} />}
          <FocusTarget
            label="hold"
            style={box}
            onSelect={() => log('short')}
            onLongPress={() => log('long')}
            onKey={onKeys({ menu: () => log('menu') })}
          />
          {gone !== 'remove' && <FocusTarget label="remove" style={box} onSelect={() => remove('remove')} />}
          <FocusTarget label="off" style={box} disabled onSelect={() => log('off')} />
          <input data-focus="field" defaultValue="ab" style={box} />
        </FocusScope>
      </div>
    </FocusScope>
  )
}

async function open(name: string) {
  const result = await openPage<string>(close => <Page close={close} name={name} />)
  // The focus is read as soon as the result arrives. If it is back on the opening button by then,
  // choosing `page done` logs `page closed with done, focus on open`.
  log(`${name} closed with ${result}, focus on ${(document.activeElement as HTMLElement).dataset.focus}`)
}

/**
 * The name starts each label so that buttons of stacked pages can be told apart, such as `page
 * done` and `second done`. `deeper` goes through `open` again, so pages can be stacked further. A
 * replacement gets its own `next` to close with, not the `close` of the page it replaces.
 */
function Page({ close, name }: { close: Close<string>; name: string }) {
  return (
    <div style={{ padding: 30 }}>
      <FocusTarget label={`${name} done`} style={box} onSelect={() => close('done')} />
      <FocusTarget label={`${name} ask`} style={box} autofocus onSelect={ask} />
      <FocusTarget label={`${name} sheet`} style={box} onSelect={chooseInSheet} />
      <FocusTarget label={`${name} deeper`} style={box} onSelect={() => open('second')} />
      <FocusTarget
        label={`${name} replace`}
        style={box}
        onSelect={() => replacePage(next => <Page close={next} name="other" />)}
      />
      <FocusTarget label={`${name} breaks`} style={box} onSelect={() => openPage(() => <Broken />)} />
    </div>
  )
}

async function ask() {
  const answer = await openDialog<boolean>(close => (
    <>
      <Option label="yes" onSelect={() => close(true)} />
      <Option label="no" onSelect={() => close(false)} />
    </>
  ))
  // Runs only once the dialog has closed, so the snack bar with the same text appears after it and
  // not over it.
  log(`answer ${answer}`)
  replaceSnackBar(`answer ${answer}`)
}

async function chooseInSheet() {
  const options = ['one', 'two', 'three', 'four', 'five']
  // The label is key, text and result in one: selecting `two` closes the sheet and logs `chosen
  // two`.
  const chosen = await openSheet<string>(close =>
    options.map(label => <Option key={label} label={label} onSelect={() => close(label)} />),
  )
  log(`chosen ${chosen}`)
}

const Option = ({ label, onSelect }: { label: string; onSelect?: () => void }) => (
  <FocusTarget label={label} style={box} onSelect={onSelect}>
    {label}
  </FocusTarget>
)

/**
 * Throws while React renders the page, not in the handler that opens it, so the failure comes
 * after `openPage` has been called.
 */
function Broken(): never {
  throw new Error('This page can’t be drawn')
}

/** A text field with its value below. */
export function Writing() {
  const [name, setName] = useState('')
  // The field shows what the state holds, so typing is visible only if `onChange` passes it on.
  // The brackets around the value below make a space at its end noticeable.
  return (
    <>
      <FormField label="Nombre" value={name} onChange={setName} />
      <p>{`<${name}>`}</p>
    </>
  )
}
