import { responsibleUseVersion } from '../../../core/account/responsibleUse'
import type { IconName } from '../icons/icons'

/** Text in both languages, because the declaration has its own choice of language. */
export type Bilingual = readonly [spanish: string, english: string]

export const texts = {
  accept: ['Acepto y quiero activar Telvane', 'I accept and want to activate Telvane'],
  confirm: [
    'He leído y entiendo mi responsabilidad como usuario',
    'I have read and understand my responsibility as a user',
  ],
  notRead: [
    'Desplázate hasta el final para leer y aceptar las condiciones',
    'Scroll to the bottom to read and accept the terms',
  ],
  read: ['Texto legal revisado — puedes aceptar abajo', 'Legal text reviewed — you can accept below'],
  heading: ['Te estás perdiendo lo mejor de Telvane', "You're missing the best of Telvane"],
  welcome: ['¡Bienvenido a Telvane!', 'Welcome to Telvane!'],
  title: [
    'Declaración de Transparencia y Gestión de Contenidos',
    'Transparency and Content Management Declaration',
  ],
} satisfies Record<string, Bilingual>

export const welcomeParagraphs: Bilingual[] = [
  ['Tu espacio inteligente de entretenimiento está listo.', 'Your smart entertainment space is ready.'],
  [
    'Organiza tus listas, descubre las películas y series del momento y encuentra dónde verlas, todo desde un mismo lugar.',
    'Organise your lists, discover the films and series of the moment and find where to watch them, all from one place.',
  ],
  [
    'Si tienes dudas sobre el uso de la app o sobre tus datos, puedes consultarlas cuando quieras en Ajustes.',
    'If you have questions about the use of the app or about your data, you can look them up at any time in Settings.',
  ],
]

export interface DeclarationKeyPoint {
  title: Bilingual
  /** The title of this point in the full declaration, instead of `title`. */
  section: Bilingual
  body: Bilingual
}

export const keyPoints: DeclarationKeyPoint[] = [
  {
    title: ['Tus fuentes, tu responsabilidad', 'Your sources, your responsibility'],
    section: ['Origen y Provisión de Fuentes', 'Origin and Provision of Sources'],
    body: [
      'Telvane es un reproductor técnico independiente. No suministra, precarga, aloja ni gestiona el origen de bibliotecas externas o fuentes de emisión. Identificarlas, obtenerlas y vincularlas son acciones propias del usuario, ajenas a la app. Al añadir una fuente, declaras que estás autorizado a acceder a ella.',
      'Telvane is an independent technical player. It does not supply, preload, host or manage the origin of external libraries or broadcast sources. Identifying, obtaining and linking them are your own actions, outside the app. By adding a source you declare that you are authorised to access it.',
    ],
  },
  {
    title: ['Contenido informativo de terceros', 'Third-party informational content'],
    section: ['Tendencias, APIs y Servicios de Terceros', 'Trends, APIs, and Third-Party Services'],
    body: [
      'Las secciones de tendencias y las referencias a plataformas externas son solo informativas. Los metadatos, como los de TMDB, sirven para descubrir títulos y navegar con imágenes. Telvane no da acceso a servicios de streaming ajenos ni reproduce su contenido. Los nombres, logotipos y marcas de las plataformas pertenecen a sus titulares.',
      'The trends sections and the references to external platforms are informational only. Metadata such as that of TMDB serves discovery and visual navigation. Telvane gives no access to outside streaming services and does not play their content. The names, logos and trademarks of the platforms belong to their owners.',
    ],
  },
  {
    title: ['IA sobre metadatos, no sobre contenido', 'AI on metadata, not on content'],
    section: ['Asistencia IA y Gestión de Almacenamiento', 'AI Assistance and Storage Management'],
    body: [
      'Las funciones de IA trabajan con metadatos descriptivos y no validan la naturaleza de los enlaces que añades. Las herramientas sin conexión son para uso personal y privado, con un encapsulado técnico que protege la integridad del sistema.',
      'The AI features work on descriptive metadata and do not validate the nature of the links you add. The offline tools are for personal and private use, with a technical encapsulation that protects the integrity of the system.',
    ],
  },
  {
    title: ['Intermediario técnico neutral', 'Neutral technical intermediary'],
    section: ['Exención de Responsabilidad por Intermediación', 'Intermediary Liability Disclaimer'],
    body: [
      'Los desarrolladores de una herramienta de uso general están exentos de responsabilidad por la relación entre el usuario y los proveedores externos, y por cualquier uso de la herramienta para acceder a servicios ajenos a su gestión, conforme al artículo 14 de la Directiva 2000/31/CE sobre el comercio electrónico y a la legislación española que la transpone.',
      'The developers of a general-purpose tool are exempt from liability for the relationship between the user and outside providers, and for any use of the tool to reach services outside their management, under Article 14 of Directive 2000/31/EC on electronic commerce and the national law that transposes it.',
    ],
  },
]

export interface DeclarationHighlight {
  icon: IconName
  title: Bilingual
  subtitle: Bilingual
}

export const highlights: DeclarationHighlight[] = [
  {
    icon: 'verified',
    title: ['Reproductor técnico neutral', 'Neutral technical player'],
    subtitle: [
      'No suministramos ni gestionamos el origen de tus accesos',
      'We do not supply or manage the origin of your access',
    ],
  },
  {
    icon: 'institution',
    title: ['Marco legal europeo', 'European legal framework'],
    subtitle: ['Art. 14 de la Directiva 2000/31/CE', 'Art. 14 of Directive 2000/31/EC'],
  },
  {
    icon: 'success',
    title: ['Solo una vez', 'One time only'],
    subtitle: ['Confirma y desbloquea todas las funciones de la app', 'Confirm and unlock all app features'],
  },
]

export const metadataCredit: Bilingual = [
  'Este producto usa la API de The Movie Database (TMDB), pero no está respaldado ni certificado por TMDB. Los datos e imágenes de películas y series pertenecen a sus autores y están disponibles según los términos de uso de TMDB: https://www.themoviedb.org/terms-of-use',
  'This product uses The Movie Database (TMDB) API but is not endorsed or certified by TMDB. Film and series data, images and metadata belong to their authors and are available under the terms of use of TMDB: https://www.themoviedb.org/terms-of-use',
]

/** What changed in the current version of the declaration. */
export const versionChange =
  'Refuerzo de la declaración de responsabilidad del usuario sobre la naturaleza jurídica de las fuentes introducidas, conforme a normativa EU sobre intermediación técnica.'

export const versionNote = `v${responsibleUseVersion} — ${versionChange}`

export const attributionLine =
  'Powered by the TMDB API. This product uses the TMDB API but is not endorsed or certified by TMDB.'

/** Shown to users who accepted an earlier version. */
export const updateText = (previousVersion: number | undefined): string =>
  previousVersion
    ? `Declaración actualizada (v${previousVersion} → v${responsibleUseVersion}). Confirma para continuar.`
    : 'Hemos actualizado el Compromiso de Transparencia. Revísalo y confirma para continuar.'
