/*
 * Shows static promotional content: the tagline, one row per entry of `features`, and a greeting
 * if there is an address to greet. An undefined or empty `welcome` leaves the greeting out.
 */
import { IntroRow } from '../ui/frame'
import { Icon } from '../ui/icons/Icon'
import type { IconName } from '../ui/icons/icons'
import styles from './LoginScreen.module.css'

export const tagline = 'Todo tu contenido. Cero interrupciones.'

/**
 * Each entry holds the icon, title and subtitle of a row, in display order. The title is also the
 * React key, so two entries must not share one.
 */
const features: [IconName, string, string][] = [
  ['assistant', 'Descubre con IA', 'Recomendaciones personales, novedades y tendencias en tiempo real'],
  ['search', 'Busca en todas partes', 'Una sola búsqueda: tu proveedor + Netflix, Prime, Disney+ y más'],
  ['live', 'Gestión IPTV total', 'Filtra grupos, crea listas personalizadas, favoritos y continúa viendo'],
  ['verified', 'Sin anuncios, nunca', 'Ni banners ni pausas: solo lo que has venido a ver'],
]

/** Introduces the player, beside the sign-in form. */
export const PlayerIntro = ({ welcome }: { welcome: string | undefined }) => (
  <>
    <p className={styles.tagline}>{tagline}</p>
    <div className={styles.features}>
      {features.map(([icon, title, subtitle]) => (
        <IntroRow key={title} icon={<Icon name={icon} />} title={title} subtitle={subtitle} />
      ))}
    </div>
    {welcome && <WelcomeChip email={welcome} />}
  </>
)

/** Greets the user who last signed in on this device with a password. */
export const WelcomeChip = ({ email }: { email: string }) => (
  <p className={styles.welcome}>
    <Icon name="person" size={14} color="var(--accent)" />
    <span>Bienvenido, {email}</span>
  </p>
)
