import { responsibleUseVersion } from '../../../core/account/responsibleUse'
import { AppDialog } from '../../ui/dialogs'
import { keyPoints, texts, versionChange } from '../../ui/legal/declarationTexts'
import { openDialog } from '../../ui/routes'
import styles from './legalNotice.module.css'

export const noticeTitle = 'Aviso sobre fuentes externas'

export const noticeText =
  'Telvane Quor actúa como una herramienta técnica neutra y no aloja, produce ni distribuye señales de vídeo. Las fuentes externas y enlaces son gestionados por terceros; su disponibilidad, legalidad y contenido son responsabilidad de dichos terceros. Al añadir una fuente, declaras que tienes autorización para acceder a su contenido y asumes la responsabilidad exclusiva de su uso.'

/** Shown when the user opens the playlist manager's form for a new list; true if they agree. */
export const confirmNotice = async (): Promise<boolean> =>
  (await openDialog<boolean>(
    close => (
      <AppDialog
        icon="infoOutline"
        title={noticeTitle}
        content={
          <>
            {noticeText}
            <p className={styles.version}>
              v{responsibleUseVersion} · {versionChange}
            </p>
          </>
        }
        actions={[
          { label: 'Cancelar', onSelect: () => close(false) },
          { label: 'Entiendo y acepto', onSelect: () => close(true), filled: true, autofocus: true },
        ]}
      />
    ),
    { label: noticeTitle },
  )) === true

/** Shows the full text of what the user accepts. */
export const showFullCommitment = () => {
  const [title] = texts.heading
  return openDialog<void>(
    close => (
      <AppDialog
        title={title}
        content={
          <div className={styles.commitment}>
            <p>
              Telvane es más que un reproductor: organiza tus listas, te trae información y recomendaciones
              actuales de películas y series, y reúne tu entretenimiento visual en un solo lugar. Para
              disfrutarlo al completo, acepta la «{texts.title[0]}».
            </p>
            {keyPoints.map(({ section, body }) => (
              <p key={section[0]}>
                <b>{section[0]}</b>
                {body[0]}
              </p>
            ))}
          </div>
        }
        actions={[{ label: 'Cerrar', onSelect: () => close(), primary: true, autofocus: true }]}
      />
    ),
    { label: title },
  )
}
