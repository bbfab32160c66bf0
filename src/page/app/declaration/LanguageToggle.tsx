import { observer } from 'mobx-react-lite'
import { TvFocusHighlight } from '../../ui/focus'
import type { DeclarationReading } from './DeclarationReading'
import styles from './LanguageToggle.module.css'
import type { LegalNodes } from './legalNodes'

/** Changes the language of the declaration, not of the player. */
export const LanguageToggle = observer(
  ({ reading, nodes }: { reading: DeclarationReading; nodes: LegalNodes }) => (
    <div className={styles.languages}>
      {(['en', 'es'] as const).map(language => (
        <TvFocusHighlight
          key={language}
          borderRadius={5}
          intensity="soft"
          node={nodes[language]}
          onSelect={() => reading.chooseLanguage(language)}
        >
          <div className={styles.language} data-chosen={reading.language === language || undefined}>
            {language.toUpperCase()}
          </div>
        </TvFocusHighlight>
      ))}
    </div>
  ),
)
