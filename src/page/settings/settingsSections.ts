import type { ComponentType } from 'react'
import type { IconName } from '../ui/icons/icons'
import { AiSection } from './AiSection'
import { AppearanceSection } from './AppearanceSection'
import { AccountSection } from './account/AccountSection'
import { ContentSection } from './ContentSection'
import { DownloadsSection } from './downloads/DownloadsSection'
import { LegalSection } from './legal/LegalSection'
import { ListsSection } from './lists/ListsSection'
import { MaintenanceSection } from './MaintenanceSection'
import { ParentalSection } from './ParentalSection'
import { PlayerSection } from './PlayerSection'

export interface SettingsSection {
  id: string
  /**
   * On TVs, shown in the menu and above the section. On phones and tablets, each section has its own heading instead.
   */
  title: string
  subtitle: string
  icon: IconName
  Section: ComponentType
  /** Shown in the narrow column on tablets in landscape. */
  isAside?: boolean
  /** True for a section that only phones and tablets have. */
  notOnTv?: boolean
}

/** In the order of the page. A new section needs nothing but its entry here. */
export const settingsSections: readonly SettingsSection[] = [
  {
    id: 'account',
    title: 'Cuenta y Seguridad',
    subtitle: 'Perfil, PIN y sesión',
    icon: 'person',
    Section: AccountSection,
    isAside: true,
  },
  {
    id: 'appearance',
    title: 'Apariencia',
    subtitle: 'Tema e idioma',
    icon: 'palette',
    Section: AppearanceSection,
    isAside: true,
  },
  {
    id: 'lists',
    title: 'Listas y Proveedores',
    subtitle: 'Gestiona tus listas',
    icon: 'playlist',
    Section: ListsSection,
  },
  {
    id: 'parental',
    title: 'Control Parental',
    subtitle: 'PIN y restricciones',
    icon: 'family',
    Section: ParentalSection,
  },
  {
    id: 'content',
    title: 'Contenido',
    subtitle: 'Filtros y audio',
    icon: 'tune',
    Section: ContentSection,
  },
  {
    id: 'player',
    title: 'Reproductor',
    subtitle: 'Calidad y buffer',
    icon: 'trailer',
    Section: PlayerSection,
  },
  {
    id: 'ai',
    title: 'Inteligencia Artificial',
    subtitle: 'Gemini',
    icon: 'assistant',
    Section: AiSection,
  },
  {
    id: 'maintenance',
    title: 'Mantenimiento',
    subtitle: 'Caché y diagnósticos',
    icon: 'repair',
    Section: MaintenanceSection,
  },
  {
    id: 'downloads',
    title: 'Descargas',
    subtitle: 'Contenido sin conexión',
    icon: 'download',
    Section: DownloadsSection,
    notOnTv: true,
  },
  {
    id: 'legal',
    title: 'Legal y Soporte',
    subtitle: 'Legal e información',
    icon: 'legal',
    Section: LegalSection,
    isAside: true,
  },
]
