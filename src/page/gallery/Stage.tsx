/*
 * Shows the gallery in a frame of a chosen device's size, below selects for device, colour preset
 * and language. The three choices live in React state and form the frame's query string, so a
 * change loads the page in the frame again. The `device` parameter is what makes that inner page
 * render the blocks instead of another stage.
 */
import { useState } from 'react'
import { colorPresets, palettes } from '../window/theme/presets'
import styles from './gallery.module.css'

const devices = {
  phone: { width: 393, height: 852 },
  tablet: { width: 1080, height: 700 },
  tv: { width: 960, height: 540 },
}
type Device = keyof typeof devices

export const Stage = () => {
  const [device, setDevice] = useState<Device>('tv')
  const [preset, setPreset] = useState('quorClassic')
  const [language, setLanguage] = useState('es')
  const { width, height } = devices[device]
  // Largest scale that fits the window while leaving 48 px of width and 96 px of height. A 1280 ×
  // 800 window gives the tv min(1232 / 960, 704 / 540) ≈ 1.28. The phone is capped at 1 below,
  // while the other devices may be enlarged.
  const room = Math.min((innerWidth - 48) / width, (innerHeight - 96) / height)
  return (
    <div className={styles.stage}>
      <div className={styles.tools}>
        <Choice
          options={Object.keys(devices)}
          value={device}
          onChange={value => setDevice(value as Device)}
        />
        <Choice options={colorPresets} label={id => palettes[id].label} value={preset} onChange={setPreset} />
        <Choice options={['es', 'en']} value={language} onChange={setLanguage} />
      </div>
      <iframe
        title={device}
        src={`?${new URLSearchParams({ device, preset, language })}`}
        width={width}
        height={height}
        style={{ scale: String(device === 'phone' ? Math.min(1, room) : room) }}
        onLoad={event => event.currentTarget.focus()}
      />
    </div>
  )
}

interface ChoiceProps<Option extends string> {
  options: Option[]
  value: string
  label?: (option: Option) => string
  onChange: (option: Option) => void
}

/**
 * The cast holds because the select offers nothing but `options`. Without a `label` function, each
 * option is its own text.
 */
const Choice = <Option extends string>({ options, value, label = o => o, onChange }: ChoiceProps<Option>) => (
  <select value={value} onChange={event => onChange(event.target.value as Option)}>
    {options.map(option => (
      <option key={option} value={option}>
        {label(option)}
      </option>
    ))}
  </select>
)
