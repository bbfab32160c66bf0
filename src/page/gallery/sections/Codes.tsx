/*
 * Shows code views with different times left, a code input, and buttons that open the pairing page
 * or the AI key sheet with its hand-over held in one phase. To hold it, each opened page or sheet
 * is wrapped in a context of sample app objects, whose hand-over functions report a given state
 * once and then stay quiet. No device or service takes part.
 */
import { observable } from 'mobx'
import { useState } from 'react'
import type { CodeState } from '../../../device/api'
import { CodeField } from '../../account/codes/CodeField'
import { CodeView } from '../../account/codes/CodeView'
import { AiKeySetupSheet } from '../../search/aiKey/AiKeySetupSheet'
import { TvPairingScreen } from '../../sources/receive/TvPairingScreen'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { openPage, openSheet } from '../../ui/routes'
import { type AppObjects, AppObjectsContext } from '../../window/AppObjects'
import styles from '../gallery.module.css'

/**
 * `as const` keeps `phase` the literal 'waiting' instead of a string, so that the result fits
 * `CodeState`.
 */
const waiting = (secondsLeft: number) => ({ phase: 'waiting', code: 'KQZ7LE', secondsLeft }) as const

/**
 * Each key becomes the label of a button that opens the pairing page in that state.
 */
const states: Record<string, CodeState<never>> = {
  'Code for a list': waiting(599),
  '… for a minute': waiting(59),
  '… arriving': { phase: 'arriving' },
  '… expired': { phase: 'expired' },
  '… failed': { phase: 'failed', step: 'code', reason: 'el servicio no responde.' },
}

/** Sample app objects. Every code for receiving a list or an AI key stays in the given state. */
function playerWith(state: CodeState<never>) {
  // Reports the state before the promise is returned, and never again, so no later phase replaces
  // it. The result has an empty dispose method, because there is nothing to release when the
  // caller ends the hand-over.
  const show = async (tell: (state: CodeState<never>) => void) => {
    tell(state)
    return { [Symbol.dispose]() {} }
  }
  // Only these members exist. The double cast hides that from the compiler, so a page that starts
  // to read another member finds it undefined at run time until it is added here.
  return {
    device: { account: { handOvers: { receiveList: show, receiveAiKey: show } } },
    imports: { isImporting: false },
    aiStatus: observable({ hasValidKey: false, isExpansionEnabled: true }),
  } as unknown as AppObjects
}

/**
 * The sample objects are made inside the callback, so separate openings share none. The wrappers
 * call `close` without arguments, which drops whatever the screen passes to them.
 */
const openPairing = (state: CodeState<never>) =>
  openPage(close => (
    <AppObjectsContext value={playerWith(state)}>
      <TvPairingScreen
        linkPage="https://tv.example"
        onProviderReceived={() => close()}
        onBack={() => close()}
      />
    </AppObjectsContext>
  ))

const openKeySheet = (state: CodeState<never>) =>
  openSheet(
    close => (
      <AppObjectsContext value={playerWith(state)}>
        <AiKeySetupSheet keyPage="https://keys.example" canHandOver close={() => close()} />
      </AppObjectsContext>
    ),
    { radius: 22 },
  )

/**
 * With a life of 600 seconds, the first three views have 80 %, about 28 % and 7 % of it left; the
 * fourth is given no life. The input starts with three of the six characters, to show it half
 * filled, and submitting empties it.
 */
export const Codes = () => {
  const [code, setCode] = useState('KQZ')
  return (
    <div className={styles.column}>
      <div className={styles.halves}>
        <CodeView code="KQZ7LE" secondsLeft={480} caption="Expira en" lifeSeconds={600} />
        <CodeView code="KQZ7LE" secondsLeft={170} caption="Expira en" lifeSeconds={600} />
        <CodeView code="KQZ7LE" secondsLeft={42} caption="Expira en" lifeSeconds={600} />
        <CodeView code="KQZ7LE" secondsLeft={42} caption="Código válido por" />
      </div>
      <CodeField value={code} onChange={setCode} onSubmit={() => setCode('')} hint="------" />
      {Object.entries(states).map(([name, state]) => (
        <FormActionButton
          key={name}
          label={name}
          variant="outlined"
          onSelect={() => void openPairing(state)}
        />
      ))}
      <FormActionButton
        label="Key for the model"
        variant="outlined"
        onSelect={() => void openKeySheet(waiting(170))}
      />
    </div>
  )
}
