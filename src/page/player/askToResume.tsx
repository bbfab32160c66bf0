import { AppDialog } from '../ui/dialogs'
import { openDialog } from '../ui/routes'

/** Asks whether to resume (true) or start over (false). Undefined if the question is dismissed. */
export const askToResume = (position: string): Promise<boolean | undefined> =>
  openDialog<boolean>(
    close => (
      <AppDialog
        title="Continuar viendo"
        message={`¿Deseas reanudar desde ${position}?`}
        actions={[
          { label: 'Empezar de nuevo', onSelect: () => close(false) },
          { label: 'Reanudar', onSelect: () => close(true), primary: true, autofocus: true },
        ]}
      />
    ),
    { label: 'Continuar viendo' },
  )
