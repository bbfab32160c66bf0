import { contentKindOf, type StreamItem, type TitleKind } from '../../core/catalog'
import { otherLanguagesLast } from '../../core/titles/languages'
import type { CatalogState } from '../data/CatalogState'
import { deviceLocale } from '../window/language'

/**
 * Sorts a title's copies so that the large button doesn't play one in a foreign language, even if its quality is better.
 * The viewer's language is that of the copy that the viewer has chosen, of a copy in a favourite group, or the device's.
 */
export function viewersLanguageFirst(
  { favorites }: Pick<CatalogState, 'favorites'>,
  kind: TitleKind,
  copies: readonly StreamItem[],
  chosen?: StreamItem,
): readonly StreamItem[] {
  const groups = favorites.groupsOf(contentKindOf(kind))
  const like = chosen ?? copies.find(({ categoryName }) => groups.includes(categoryName.trim()))
  return otherLanguagesLast(copies, deviceLocale(), like)
}
