import type { KeyHint } from '../../ui/frame'
import type { TvFocusZone } from './TvLibraryFocus'
import type { TvLibraryState } from './TvLibraryState'

export type ZoneHints = Partial<Record<TvFocusZone, readonly KeyHint[]>>

const hint = (label: string, keyLabel: string): KeyHint => ({ label, keyLabel })

/** Key hints for the area that has the focus. `own` are those specific to this kind of catalog. */
export function keyHints(screen: TvLibraryState, zone: TvFocusZone, own: ZoneHints): readonly KeyHint[] {
  const { traits, groups, group } = screen
  const { include, exclude } = groups.filter.patterns
  switch (zone) {
    case 'sidebar':
      return [
        hint(`Cambiar ${traits.group}`, '↑↓'),
        hint('Seleccionar', 'OK'),
        hint('Ir al grid', '→'),
        hint(groups.isFavorite(group) ? '★ Quitar favorito' : '☆ Favorito', 'Mant.OK'),
        hint(include.length + exclude.length > 0 ? '⚡ Editar filtro' : `Filtrar ${traits.group}`, 'Mant.←'),
      ]
    case 'toolbar':
      return [
        hint('Cambiar modo', '←→'),
        hint('Aplicar', 'OK'),
        hint('Ir al grid', '↓'),
        hint('Volver', 'Back'),
      ]
    case 'grid':
      if (screen.items.length === 0) return [hint('Abrir', 'OK'), hint('Filtros', '↑')]
      return [
        hint('Navegar', '↑↓←→'),
        ...(own.grid ?? []),
        ...(screen.showsGroups ? [hint(traits.groups, '←')] : []),
        hint('Filtros', '↑'),
        hint('Opciones', 'MENU'),
      ]
    default:
      return own[zone] ?? []
  }
}
