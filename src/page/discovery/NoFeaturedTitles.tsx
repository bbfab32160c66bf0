import { StateMessage } from '../ui/states/StateMessage'

/** Where a home has no large titles to show. */
export const NoFeaturedTitles = () =>
  navigator.onLine ? (
    <StateMessage icon="movie" title="No hay contenido destacado" />
  ) : (
    <StateMessage
      icon="offline"
      title="No hay contenido destacado"
      text="Sin conexión a internet. Comprueba tu red."
    />
  )
