import type { ReactNode } from 'react'
import { AppLogo } from './AppLogo'
import { BrandWordmark } from './BrandWordmark'
import styles from './brand.module.css'
import { FeatureChipsRow } from './FeatureChipsRow'

interface WelcomeHeaderProps {
  tagline?: string
  /** The player's features, only shown on wide screens. */
  chips?: ReactNode
  /** Below the tagline. */
  children?: ReactNode
}

/** Logo, name and tagline. Shown above the sign-in form, and on the screens where the user adds the first list. */
export const WelcomeHeader = ({
  tagline = 'Tu centro inteligente de entretenimiento',
  chips = <FeatureChipsRow />,
  children,
}: WelcomeHeaderProps) => (
  <header className={styles.welcome}>
    <AppLogo size="var(--welcome-logo)" animated />
    <BrandWordmark fontSize="var(--welcome-name)" letterSpacing={1.2} />
    <p className={styles.tagline}>{tagline}</p>
    {children}
    <div className={styles.welcomeChips}>{chips}</div>
  </header>
)
