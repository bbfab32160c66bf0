/*
 * Produces the explanatory text of the manager: a heading, rows with icons and, in one case, a
 * tip. Two plain functions turn the manager's state and the layout into text, and the observer
 * component draws the result. They run during its render, so the observable values they read are
 * tracked and the text follows a change of page or of list kind.
 */
import { observer } from 'mobx-react-lite'
import { IntroRow } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { useDeviceLayout } from '../../window/layout'
import type { PlaylistManager } from './PlaylistManager'
import styles from './PlaylistManagerScreen.module.css'

/**
 * The title also serves as the React key, so titles must differ within one set of rows.
 */
type Row = [icon: IconName, title: string, subtitle: string]

const remote: Row = ['unfold', 'Navegar con mando', '▼ / ▲ entre campos · OK para escribir']

/** The rows to show. Those about the phone appear only if a phone can send a list. */
function rowsOf({ canReceive, formShown, form }: PlaylistManager, tvLayout: boolean): Row[] {
  // Gives an array of one row or none, so that spreading it adds the row or nothing.
  const fromPhone = (row: Row) => (canReceive ? [row] : [])
  if (!formShown) {
    return [
      ...fromPhone(['qrCode', 'QR recomendado', 'La forma más rápida de vincular tu lista desde el móvil']),
      ['link', 'URL manual', 'M3U o credenciales Xtream si prefieres escribir la dirección'],
      [
        'playlist',
        'Mis listas',
        tvLayout
          ? 'Despliega el panel para activar o cambiar de proveedor'
          : 'Selecciona o cambia de proveedor en el panel',
      ],
      ['explore', 'Sin lista', 'Accede al catálogo de películas y series sin proveedor'],
    ]
  }
  // Between two and four rows: without a phone and outside the TV layout, only the address and the
  // commitment remain.
  if (form.fields.isM3u) {
    return [
      ['link', 'URL M3U', 'Introduce la URL completa de tu lista (.m3u / .m3u8)'],
      ...fromPhone(['qrCode', 'Desde móvil', 'Usa el botón QR para transferir tu lista desde el teléfono']),
      ...(tvLayout ? [remote] : []),
      ['verified', 'Compromiso legal', 'Acepta el acuerdo de fuentes externas antes de importar'],
    ]
  }
  // The account form always has its first two rows; the phone and the remote can add one each.
  return [
    ['link', 'Servidor Xtream', 'URL del servidor que te proporcionó tu proveedor IPTV'],
    ['person', 'Credenciales', 'Usuario y contraseña de tu cuenta Xtream'],
    ...fromPhone(['qrCode', 'Desde móvil', 'Usa el botón QR para transferir datos desde el teléfono']),
    ...(tvLayout ? [remote] : []),
  ]
}

function headingOf({ formShown, form }: PlaylistManager, tvLayout: boolean): string {
  // Tested first because the manager keeps its last `form` after closing it, so `editing` may
  // still be set while the lists are shown.
  if (!formShown) return tvLayout ? 'Añadir lista' : 'Conecta tu proveedor IPTV'
  return form.editing ? 'Edita tu lista' : 'Añade tu lista IPTV'
}

/** Explains the choices and fields, beside the lists or the form on wide screens. */
export const ManagerIntro = observer(({ manager }: { manager: PlaylistManager }) => {
  const { tvLayout } = useDeviceLayout()
  const { canReceive, formShown, form } = manager
  return (
    <>
      <h1 className={styles.heading}>{headingOf(manager, tvLayout)}</h1>
      <div className={styles.rows}>
        {rowsOf(manager, tvLayout).map(([icon, title, subtitle]) => (
          <IntroRow key={title} icon={<Icon name={icon} />} title={title} subtitle={subtitle} />
        ))}
      </div>
      {canReceive && tvLayout && formShown && !form.fields.isM3u && (
        <p className={styles.tip}>
          ¿Tienes el móvil a mano? Usa la opción QR — es mucho más fácil que escribir la URL con el mando.
        </p>
      )}
    </>
  )
})
