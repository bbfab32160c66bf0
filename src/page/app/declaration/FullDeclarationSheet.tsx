import { useState } from 'react'
import { FocusNode, FocusTarget, onKeys } from '../../ui/focus'
import {
  attributionLine,
  type Bilingual,
  keyPoints,
  metadataCredit,
  texts,
  versionNote,
} from '../../ui/legal/declarationTexts'
import { animateScrollTo } from '../../ui/motion'
import { openSheet } from '../../ui/routes'
import { bilingual } from '../../window/language'
import styles from './FullDeclarationSheet.module.css'

/** Opens the full text of the declaration, in the player's language. With `tall` it covers almost the whole screen. */
export const openFullDeclaration = ({ tall }: { tall: boolean }) =>
  openSheet(() => <FullDeclarationSheet tall={tall} />, {
    background: '#171A22',
    radius: 20,
    label: bilingual(...texts.title),
  })

const FullDeclarationSheet = ({ tall }: { tall: boolean }) => {
  const [text] = useState(() => new FocusNode('legal_full_declaration'))
  const [grown, grow] = useState(false)
  const scroll = (px: number) => () =>
    animateScrollTo(text.element!, { top: text.element!.scrollTop + px }, { ms: 200 })
  return (
    <div className={styles.sheet} data-tall={tall || undefined} data-grown={grown || undefined}>
      <div className={styles.handle} />
      <FocusTarget
        className={styles.text}
        node={text}
        autofocus
        role="document"
        onKey={onKeys({ up: scroll(-140), down: scroll(140) }, { repeats: true })}
        onScroll={() => grow(true)}
      >
        <h2>{bilingual(...texts.title)}</h2>
        {keyPoints.map(({ section, body }) => (
          <Section key={section[0]} heading={bilingual(...section)} body={body} />
        ))}
        <div className={styles.gap} />
        <Section heading="Atribución de metadatos" body={metadataCredit} />
        <small>{versionNote}</small>
        <div className={styles.gap} />
        <small>{attributionLine}</small>
      </FocusTarget>
    </div>
  )
}

const Section = ({ heading, body }: { heading: string; body: Bilingual }) => (
  <section>
    <h3>{heading}</h3>
    <p>{bilingual(...body)}</p>
  </section>
)
