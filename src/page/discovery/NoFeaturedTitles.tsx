import { StateMessage } from '../ui/states/StateMessage'
import { useHasMetadataKey } from './useHasMetadataKey'

/** Where a home has no large titles to show. */
export const NoFeaturedTitles = () =>
  useHasMetadataKey() ? (
    <StateMessage icon="offline" title="No hay contenido destacado" />
  ) : (
    <StateMessage icon="movie" title="No hay contenido destacado" text="Falta la clave de TMDB" />
  )
