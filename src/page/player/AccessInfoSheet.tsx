import { TvFocusHighlight } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import type { IconName } from '../ui/icons/icons'
import { openSheet } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import styles from './AccessInfoSheet.module.css'
import { hasVpnServicePage, openVpnServicePage } from './openVpnServicePage'

const benefits: readonly [IconName, string][] = [
  ['sync', 'Evitar filtros de tu operador'],
  ['speed', 'Mejorar la estabilidad del streaming'],
  ['lock', 'Navegar con más privacidad'],
  ['devices', 'Funciona en móvil, tablet y TV'],
]

/** Opens a sheet saying that the internet provider may be blocking the stream, and that a VPN can help. */
export async function openAccessInfoSheet(app: Pick<AppObjects, 'device'>) {
  const offersVpn = await hasVpnServicePage(app).catch(() => false)
  await openSheet<void>(
    close => (
      <AccessInfoSheet onVpn={offersVpn ? () => void openVpnServicePage(app) : undefined} onClose={close} />
    ),
    { background: 'rgb(15 15 15)', clearBarrier: true, label: '¿Problema con la señal?' },
  )
}

interface Props {
  onVpn: (() => void) | undefined
  onClose: () => void
}

export const AccessInfoSheet = ({ onVpn, onClose }: Props) => (
  <div className={styles.sheet}>
    <div className={styles.handle} />
    <header className={styles.header}>
      <div className={styles.disc}>
        <Icon name="security" size={26} />
      </div>
      <div>
        <h2>¿Problema con la señal?</h2>
        <p>Tu operador puede estar limitando el acceso</p>
      </div>
    </header>
    <p className={styles.explanation}>
      Algunos proveedores de internet (ISP) filtran o ralentizan el tráfico de streaming. Esto no es un fallo
      de la app — el contenido funciona, pero tu red puede estar bloqueándolo.
    </p>
    <h3 className={styles.heading}>Con una VPN puedes:</h3>
    {benefits.map(([icon, text]) => (
      <div key={text} className={styles.benefit}>
        <Icon name={icon} size={18} />
        {text}
      </div>
    ))}
    {onVpn && (
      <TvFocusHighlight borderRadius={12} label="vpn_page" className={styles.vpn} onSelect={onVpn} autofocus>
        <div className={styles.label}>
          <Icon name="openExternal" size={18} />
          Ver Surfshark VPN
        </div>
      </TvFocusHighlight>
    )}
    <TvFocusHighlight
      borderRadius={8}
      intensity="soft"
      label="close"
      className={styles.close}
      onSelect={onClose}
    >
      <div className={styles.label}>Cerrar</div>
    </TvFocusHighlight>
  </div>
)
