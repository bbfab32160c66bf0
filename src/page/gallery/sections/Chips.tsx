/*
 * Shows choice chips as selected, unselected, focused, disabled and tinted, then the small meta
 * chips in their tones. Only the first two chips react to a selection. The others have a fixed
 * look and handlers that do nothing.
 */
import { useState } from 'react'
import { ChoiceChip, MetaChip } from '../../ui/chips/chips'
import { colorPresets, palettes } from '../../window/theme/presets'
import styles from '../gallery.module.css'
import { Show } from '../Show'

/**
 * The tinted row comes from `colorPresets`, so a new preset appears here by itself, with its
 * accent as the swatch. Its first chip stays selected whatever is pressed.
 */
export const Chips = () => {
  // Index of the selected chip of the first pair. One number for both means that selecting one
  // deselects the other.
  const [mode, setMode] = useState(0)
  return (
    <div className={styles.column}>
      <div className={styles.row}>
        {['🎬 Tendencias', '✨ Descubre'].map((label, i) => (
          <ChoiceChip key={label} label={label} selected={i === mode} onSelect={() => setMode(i)}>
            {label}
          </ChoiceChip>
        ))}
        <Show state="focus">
          <ChoiceChip selected={false} onSelect={() => {}}>
            ✨ Descubre
          </ChoiceChip>
        </Show>
        <ChoiceChip selected={false} disabled onSelect={() => {}}>
          ✨ Descubre
        </ChoiceChip>
      </div>
      <div className={styles.row}>
        {colorPresets.map((preset, i) => (
          <ChoiceChip key={preset} look="tinted" selected={i === 0} onSelect={() => {}} label={preset}>
            <i className={styles.swatch} style={{ background: palettes[preset].accent }} />
            {palettes[preset].label}
          </ChoiceChip>
        ))}
      </div>
      <div className={styles.row}>
        <MetaChip>2024</MetaChip>
        <MetaChip>1h 58min</MetaChip>
        <MetaChip tone="watched">4K</MetaChip>
        <MetaChip tone="accent">★ 8.1</MetaChip>
        <MetaChip tone="owned">✓ En tu catálogo</MetaChip>
      </div>
    </div>
  )
}
