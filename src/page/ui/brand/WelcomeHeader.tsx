import { AppLogo } from './AppLogo'
import { BrandWordmark } from './BrandWordmark'
import styles from './brand.module.css'
import { FeatureChipsRow } from './FeatureChipsRow'

/** Logo, name and promise above the first steps; wide screens add what the player does. */
export const WelcomeHeader = () => (
  <header className={styles.welcome}>
    <AppLogo size="var(--welcome-logo)" animated />
    <BrandWordmark fontSize="var(--welcome-name)" letterSpacing={1.2} />
    <p className={styles.tagline}>Tu centro inteligente de entretenimiento</p>
    <div className={styles.welcomeChips}>
      <FeatureChipsRow />
    </div>
  </header>
)
