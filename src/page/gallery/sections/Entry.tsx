/*
 * Lays out a sample of the welcome and add-a-list form over the glowing backdrop, with the fields,
 * buttons and PIN controls inside one glass card. The fields are controlled: each takes its value
 * from this component's state and writes it back on change. Nothing is submitted, as the buttons'
 * handlers are empty. The device layout affects only the backdrop and the size of the card.
 */
import { useState } from 'react'
import { GroupPatternField } from '../../library/groups/GroupPatternField'
import { GlassCard } from '../../ui/brand/GlassCard'
import { GlowBackdrop } from '../../ui/brand/GlowBackdrop'
import { LabeledDivider } from '../../ui/brand/LabeledDivider'
import { SectionHeading } from '../../ui/brand/SectionHeading'
import { SecurityFootnote } from '../../ui/brand/SecurityFootnote'
import { TmdbAttribution } from '../../ui/brand/TmdbAttribution'
import { WelcomeHeader } from '../../ui/brand/WelcomeHeader'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { FormField } from '../../ui/forms/FormField'
import { PinField } from '../../ui/forms/PinField'
import { PinPad } from '../../ui/forms/PinPad'
import { RecommendedOptionButton } from '../../ui/forms/RecommendedOptionButton'
import { SourceTypeSelector } from '../../ui/forms/SourceTypeSelector'
import { Icon } from '../../ui/icons/Icon'
import { useDeviceLayout } from '../../window/layout'
import styles from '../gallery.module.css'

/**
 * The 'Conectar' button depends on the group pattern alone. Clearing that field takes away its
 * `onSelect`, which is how `FormActionButton` is disabled; typing a pattern brings it back.
 */
export const Entry = () => {
  const { tvLayout } = useDeviceLayout()
  // One flag for the two source types, so exactly one is chosen at a time. Switching it leaves the
  // other fields as they are.
  const [isM3u, setM3u] = useState(true)
  // Starts empty so that the field has no value to cover its hint.
  const [name, setName] = useState('')
  // Starts with text so that the password field can be seen with content in it.
  const [secret, setSecret] = useState('marea')
  // Shared by `PinField` and `PinPad`, so what is entered in one appears in the other. From '12',
  // the digit 7 gives '127', and delete gives '12' again. Deleting from an empty PIN leaves it
  // empty, since `slice(0, -1)` of an empty string is empty.
  const [pin, setPin] = useState('')
  // Starts filled, which makes the 'Conectar' button enabled at first.
  const [pattern, setPattern] = useState('ES')
  return (
    <div className={styles.entry}>
      <GlowBackdrop tvLayout={tvLayout} />
      <div className={styles.form}>
        <WelcomeHeader />
        <GlassCard large={tvLayout}>
          <div className={styles.column}>
            <SectionHeading
              overline="Proveedor IPTV"
              title="Añade tu primera lista"
              subtitle="Vincula por QR o introduce la URL manualmente"
              centred
            />
            <RecommendedOptionButton
              leading={<Icon name="qrCode" size={22} />}
              title="Añadir lista · QR desde móvil"
              height={52}
              onSelect={() => {}}
            />
            <RecommendedOptionButton loading leading={null} title="Google" height={52} onSelect={() => {}} />
            <LabeledDivider label="o introduce la URL manualmente" />
            <SourceTypeSelector
              isM3u={isM3u}
              onM3u={() => setM3u(true)}
              onXtream={() => setM3u(false)}
              enabled
            />
            <FormField
              label="Nombre de la lista"
              hint="Mi lista (casa)"
              icon="list"
              value={name}
              onChange={setName}
            />
            <FormField label="Contraseña" kind="password" icon="lock" value={secret} onChange={setSecret} />
            <GroupPatternField value={pattern} onChanged={setPattern} />
            <PinField hint="PIN" value={pin} onChange={setPin} onSubmit={() => {}} maxLength={4} />
            <PinPad onDigit={digit => setPin(pin + digit)} onDelete={() => setPin(pin.slice(0, -1))} />
            <FormActionButton label="Conectar" onSelect={pattern ? () => {} : undefined} />
          </div>
        </GlassCard>
        <SecurityFootnote />
        <TmdbAttribution />
      </div>
    </div>
  )
}
