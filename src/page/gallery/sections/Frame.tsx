/*
 * Shows the parts that frame a screen: a header bar, a layout of two panes and the key hints.
 * Chips in the left pane choose a name, which the right pane shows with a cross-fade. Both panes
 * print the width that the layout hands them, so the split can be checked by eye.
 */
import { useState } from 'react'
import { ChoiceChip } from '../../ui/chips/chips'
import { HeaderIconButton, KeyHintChip, MetallicTitle, ScreenHeaderBar, TwoPaneLayout } from '../../ui/frame'
import { CrossFade } from '../../ui/motion'
import { showSnackBar } from '../../ui/routes'
import styles from '../gallery.module.css'

/**
 * These names are chip labels, React keys and the selected value all at once, so they must differ
 * from each other.
 */
const panes = ['Películas', 'Series']

export const Frame = () => {
  // The selected name also serves as the `id` of the cross-fade, so a new choice gives the fade a
  // new identity along with new content. The `!` states that the list is not empty.
  const [pane, setPane] = useState(panes[0]!)
  return (
    <div className={styles.column}>
      <ScreenHeaderBar
        leading={<HeaderIconButton icon="back" tooltip="Volver" onSelect={() => showSnackBar('Volver')} />}
        title={<MetallicTitle text="CINE" fontSize={18} letterSpacing={1.8} />}
      />
      <div style={{ height: 120 }}>
        <TwoPaneLayout
          padding={[0, 0, 0, 0]}
          left={({ leftWidth }) => (
            <div className={styles.row}>
              {panes.map(name => (
                <ChoiceChip key={name} label={name} selected={name === pane} onSelect={() => setPane(name)}>
                  {name}
                </ChoiceChip>
              ))}
              <span style={{ color: 'var(--text-hint)' }}>{Math.round(leftWidth)} px</span>
            </div>
          )}
          right={({ rightWidth }) => (
            <CrossFade id={pane} rise>
              <div style={{ fontSize: 22, fontWeight: 800 }}>{pane}</div>
              <span style={{ color: 'var(--text-hint)' }}>{Math.round(rightWidth)} px</span>
            </CrossFade>
          )}
        />
      </div>
      <div className={styles.row}>
        <KeyHintChip keyLabel="OK" label="Confirmar" />
        <KeyHintChip keyLabel="←" label="Cancelar" />
      </div>
    </div>
  )
}
