import { AppDialog } from '../../ui/dialogs'
import { openDialog } from '../../ui/routes'
import styles from './legal.module.css'

const title = 'Te estás perdiendo lo mejor de Telvane'

const paragraphs = [
  'No es una app más. Telvane te da el control sobre la organización de tus listas, te ofrece un espacio para informarte y descubrir recomendaciones de actualidad en cine y series, y convierte tu experiencia en un centro de ocio visual. Para activarla, acepta esta Declaración de Transparencia y Gestión de Contenidos:',
  '• Origen y Provisión de Fuentes: Telvane opera como un reproductor técnico independiente. La plataforma no suministra, precarga, aloja ni gestiona el origen de bibliotecas externas o fuentes de emisión. La identificación, obtención y vinculación de dichas fuentes son acciones autónomas del usuario fuera de la aplicación. El usuario declara contar con autorización para acceder a las fuentes que introduce.',
  '• Tendencias, APIs y Servicios de Terceros: Las secciones de tendencias y referencias a plataformas externas tienen carácter estrictamente informativo. Los metadatos (por ejemplo TMDB) se usan para facilitar descubrimiento y navegación visual. Telvane no proporciona acceso ni reproducción sobre servicios de terceros. Los nombres, logotipos y marcas de plataformas de streaming son propiedad de sus respectivos titulares.',
  '• Asistencia IA y Gestión de Almacenamiento: Las funciones de IA trabajan sobre metadatos descriptivos y no validan la naturaleza de enlaces añadidos por el usuario. Las herramientas sin conexión se ofrecen para uso personal y privado, con encapsulamiento técnico para proteger la integridad del sistema.',
  '• Exención de Responsabilidad por Intermediación: Como desarrolladores de una herramienta de propósito general, quedamos eximidos de responsabilidad sobre la relación entre el usuario y proveedores externos, así como sobre el uso que se haga de la herramienta para acceder a servicios ajenos a nuestra gestión, conforme al artículo 14 de la Directiva 2000/31/CE sobre comercio electrónico y su transposición en la legislación española.',
]

/** Short version of what the user accepted after signing in. */
export const showResponsibleUseTextDialog = (): Promise<void> =>
  openDialog<void>(
    close => (
      <AppDialog
        plain
        title={title}
        content={
          <div className={styles.declaration}>
            {paragraphs.map(text => (
              <p key={text}>{text}</p>
            ))}
          </div>
        }
        actions={[{ label: 'Cerrar', onSelect: () => close(), primary: true, autofocus: true }]}
      />
    ),
    { label: title },
  )
