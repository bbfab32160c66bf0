import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { GlowBackdrop } from '../../ui/brand/GlowBackdrop'
import { IntroPanes, IntroRow } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { type Bilingual, highlights, texts } from '../../ui/legal/declarationTexts'
import { useAppObjects } from '../../window/AppObjects'
import { deviceLocale, resolveLanguage } from '../../window/language'
import { windowLayout } from '../../window/layout'
import { ConfirmationArea } from './ConfirmationArea'
import { DeclarationReading } from './DeclarationReading'
import { DeclarationText } from './DeclarationText'
import { LanguageToggle } from './LanguageToggle'
import { resolveResponsibleUseLayoutKind } from './layoutKind'
import { newLegalNodes } from './legalNodes'
import styles from './ResponsibleUseScreen.module.css'

interface Props {
  uid: string
  email: string | null
  /** The version that this user accepted before, if any. */
  previousVersion: number | undefined
  onAccepted: () => void
}

/** The declaration that every user accepts once before the player opens, and again when it has changed. */
export const ResponsibleUseScreen = observer(({ uid, email, previousVersion, onAccepted }: Props) => {
  const { account } = useAppObjects().device
  const [nodes] = useState(newLegalNodes)
  const [reading] = useState(() => {
    const store = () => account.acceptResponsibleUse(email, uid)
    return new DeclarationReading(resolveLanguage([deviceLocale()]), store)
  })
  const { layout, width, height } = windowLayout
  const kind = resolveResponsibleUseLayoutKind(layout, width, height)
  const inLanguage = ([spanish, english]: Bilingual) => (reading.language === 'es' ? spanish : english)
  const accept = async () => {
    if (await reading.accept()) onAccepted()
  }

  const task = (
    <div className={styles.task}>
      <LanguageToggle reading={reading} nodes={nodes} />
      <p className={styles.banner} data-read={reading.hasReadToEnd || undefined} role="status">
        <Icon name={reading.hasReadToEnd ? 'success' : 'info'} size={16} />
        <span>
          <span data-hidden={reading.hasReadToEnd || undefined}>{inLanguage(texts.notRead)}</span>
          <span data-hidden={!reading.hasReadToEnd || undefined}>{inLanguage(texts.read)}</span>
        </span>
      </p>
      <div className={styles.progress}>
        <div style={{ scale: `${reading.readProgress} 1` }} />
      </div>
      <DeclarationText
        reading={reading}
        nodes={nodes}
        kind={kind}
        inLanguage={inLanguage}
        previousVersion={previousVersion}
      />
      <ConfirmationArea reading={reading} nodes={nodes} inLanguage={inLanguage} onAccept={accept} />
    </div>
  )
  return (
    <main
      className={styles.screen}
      data-kind={kind}
      data-read={reading.hasReadToEnd || undefined}
      lang={reading.language}
    >
      <GlowBackdrop tvLayout={kind === 'tv'} wide />
      {kind === 'tv' ? (
        <IntroPanes tv intro={<SidePanel inLanguage={inLanguage} />}>
          {task}
        </IntroPanes>
      ) : (
        task
      )}
    </main>
  )
})

const SidePanel = ({ inLanguage }: { inLanguage: (text: Bilingual) => string }) => (
  <>
    <h1 className={styles.title}>{inLanguage(texts.title)}</h1>
    <div className={styles.highlights}>
      {highlights.map(({ icon, title, subtitle }) => (
        <IntroRow
          key={icon}
          icon={<Icon name={icon} />}
          title={inLanguage(title)}
          subtitle={inLanguage(subtitle)}
        />
      ))}
    </div>
  </>
)
