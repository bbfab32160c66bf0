import { AppDialog } from '../../ui/dialogs'
import { openDialog } from '../../ui/routes'
import styles from './legal.module.css'

const title = 'Términos y aviso legal'

const sections: { title: string; text: string }[] = [
  {
    title: 'Naturaleza técnica',
    text: 'Telvane Quor actúa como una herramienta técnica neutra y no aloja, produce ni distribuye señales de vídeo.',
  },
  {
    title: 'Exención de responsabilidad (fuentes externas)',
    text: 'Las fuentes externas y enlaces son gestionados por terceros; su disponibilidad, legalidad y contenido son responsabilidad de dichos terceros. El usuario declara que las fuentes que introduce son de su propiedad o cuenta con autorización expresa para acceder a ellas. Telvane Quor no verifica ni puede verificar la naturaleza jurídica de las URLs introducidas por el usuario, y queda eximida de cualquier responsabilidad derivada del uso de dichas fuentes.',
  },
  {
    title: 'Limitaciones de transmisión (Chromecast y similares)',
    text: 'Los fallos o bloqueos al enviar la señal a dispositivos externos (p. ej. Chromecast) pueden deberse a restricciones técnicas o de seguridad impuestas por el servidor de origen o el proveedor del contenido, y no implican necesariamente un defecto de la aplicación.',
  },
  {
    title: 'Módulo de IA (tecnología Gemini)',
    text: 'Las funciones de asistente utilizan servicios de terceros (Google Gemini) bajo sus propias condiciones. No constituyen una IA propietaria de Telvane Quor, sino un apoyo automatizado. Los resultados son orientativos, pueden contener errores y no sustituyen asesoramiento profesional, legal ni técnico especializado.',
  },
  {
    title: 'Marcas y metadatos informativos',
    text: 'Logos o nombres comerciales de terceros (p. ej. plataformas de streaming) pueden mostrarse únicamente con fines informativos a través de metadatos procedentes de la API de TMDB. No existe relación comercial, de patrocinio ni de afiliación con dichas marcas.',
  },
  {
    title: 'TMDB',
    text: 'Esta aplicación utiliza la API de TMDB pero no está avalada ni certificada por TMDB.\n\nThis product uses the TMDB API but is not endorsed or certified by TMDB.',
  },
  {
    title: 'Privacidad y almacenamiento local',
    text: 'Los datos del catálogo, las listas importadas y el historial que la app conserva se guardan localmente en el dispositivo, en la base de datos local de la app. Esto no sustituye las políticas de privacidad de terceros (Google, Firebase y otros) cuando el usuario hace uso de sus servicios.',
  },
]

export const showLegalTextDialog = (): Promise<void> =>
  openDialog<void>(
    close => (
      <AppDialog
        reading
        icon="legal"
        title={title}
        content={
          <div className={styles.legal}>
            {sections.map(section => (
              <section key={section.title}>
                <h3>{section.title}</h3>
                <p>{section.text}</p>
              </section>
            ))}
            <small>© Telvane Quor. Todos los derechos reservados.</small>
          </div>
        }
        actions={[{ label: 'Cerrar', onSelect: () => close(), primary: true, autofocus: true }]}
      />
    ),
    { label: title },
  )
