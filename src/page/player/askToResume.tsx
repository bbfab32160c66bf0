import { AppDialog } from '../ui/dialogs'
import { openDialog } from '../ui/routes'

/** Whether to go on where the title was left; undefined for who leaves the question and wants neither. */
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
