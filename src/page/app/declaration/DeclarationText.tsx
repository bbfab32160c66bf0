import { observer } from 'mobx-react-lite'
import { useLayoutEffect } from 'react'
import { FocusTarget, type KeyPress, TvFocusHighlight } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import {
  type Bilingual,
  keyPoints,
  texts,
  updateText,
  welcomeParagraphs,
} from '../../ui/legal/declarationTexts'
import { animateScrollTo, curves } from '../../ui/motion'
import { type DeclarationReading, isTextNearEnd, type ScrollPlace } from './DeclarationReading'
import { openFullDeclaration } from './FullDeclarationSheet'
import type { DeclarationLayout } from './layoutKind'
import type { LegalNodes } from './legalNodes'
import styles from './ResponsibleUseScreen.module.css'

interface Props {
  reading: DeclarationReading
  nodes: LegalNodes
  kind: DeclarationLayout
  inLanguage: (text: Bilingual) => string
  previousVersion: number | undefined
}

const stepPx = 140

/** The declaration, which has to be scrolled to its end. */
export const DeclarationText = observer(({ reading, nodes, kind, inLanguage, previousVersion }: Props) => {
  const { hasReadToEnd } = reading
  const wide = kind === 'tv'

  useLayoutEffect(() => {
    const text = nodes.scroll.element!
    const update = () => reading.updateReadProgress(placeOf(text))
    text.addEventListener('scroll', update, { passive: true })
    // The observer also reports the first layout: if the whole text fits, it counts as read without scrolling.
    const sizes = new ResizeObserver(update)
    sizes.observe(text)
    return () => {
      text.removeEventListener('scroll', update)
      sizes.disconnect()
    }
  }, [reading, nodes])

  return (
    <FocusTarget
      className={styles.text}
      node={nodes.scroll}
      role="document"
      autofocus={wide}
      onKey={press => readWithKeys(press, reading, nodes)}
    >
      <div className={styles.page}>
        <header className={styles.hero}>
          <div className={styles.heroIcon}>
            <Icon name={hasReadToEnd ? 'verified' : 'legal'} size={wide ? 20 : 26} />
          </div>
          <div>
            <h2>{inLanguage(texts.heading)}</h2>
            <p>
              {wide
                ? 'Confirma que entiendes cómo funciona la app y tu responsabilidad como usuario.'
                : 'Antes de continuar, confirma que entiendes cómo funciona la app y cuál es tu responsabilidad como usuario.'}
            </p>
          </div>
        </header>
        {previousVersion !== undefined && (
          <p className={styles.update}>
            <Icon name="refresh" size={16} />
            {updateText(previousVersion)}
          </p>
        )}
        <p className={styles.count}>{hasReadToEnd ? '4 puntos revisados' : '4 puntos clave'}</p>
        <div className={styles.points}>
          {keyPoints.map(({ title, body }, index) => (
            <section key={title[0]} className={styles.point}>
              <b>{String(index + 1).padStart(2, '0')}</b>
              <div>
                <h3>{inLanguage(title)}</h3>
                <p>{inLanguage(body)}</p>
              </div>
            </section>
          ))}
        </div>
        {previousVersion === undefined && (
          <section className={styles.welcome}>
            <h3>{inLanguage(texts.welcome)}</h3>
            {welcomeParagraphs.map(paragraph => (
              <p key={paragraph[0]}>{inLanguage(paragraph)}</p>
            ))}
          </section>
        )}
        <TvFocusHighlight
          className={styles.fullText}
          borderRadius={10}
          intensity="soft"
          ensureVisibleOnFocus
          node={nodes.fullText}
          onSelect={() => openFullDeclaration({ tall: wide })}
        >
          <div>
            <Icon name="list" size={16} />
            Ver declaración completa
          </div>
        </TvFocusHighlight>
        {!wide && (
          <p className={styles.hint} data-read={hasReadToEnd || undefined}>
            <Icon name="arrowDown" size={16} />
            Sigue desplazando
          </p>
        )}
      </div>
    </FocusTarget>
  )
})

const placeOf = ({ scrollTop, scrollHeight, clientHeight }: Element): ScrollPlace => ({
  top: scrollTop,
  end: scrollHeight - clientHeight,
})

/**
 * Up and Down scroll. At the end of the text, Down moves the focus to the checkbox; at the top, Up moves it to the
 * language buttons. Once the text has been read, Left, Right and OK focus the button for the full declaration.
 */
function readWithKeys({ key, phase }: KeyPress, reading: DeclarationReading, nodes: LegalNodes): boolean {
  if (phase === 'up') return false
  const text = nodes.scroll.element!
  const place = placeOf(text)
  const scroll = (px: number) =>
    animateScrollTo(text, { top: place.top + px }, { ms: 200, curve: curves.easeOutCubic })
  const isHeld = phase === 'repeat'
  switch (key) {
    case 'down':
      if (!reading.hasReadToEnd || !isTextNearEnd(place)) scroll(stepPx)
      else if (!isHeld) nodes.checkbox.focus()
      return true
    case 'up':
      if (nodes.fullText.hasFocus) nodes.scroll.focus()
      if (place.top > 0) scroll(-stepPx)
      else if (!isHeld) nodes[reading.language].focus()
      return true
    case 'left':
    case 'right':
    case 'ok':
      if (isHeld || !reading.hasReadToEnd || !nodes.scroll.hasFocus) return false
      nodes.fullText.focus()
      return true
    default:
      return false
  }
}
