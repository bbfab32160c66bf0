import { HeaderIconButton, MetallicTitle, ScreenHeaderBar } from '../ui/frame'
import { openPage } from '../ui/routes'
import { StateMessage } from '../ui/states/StateMessage'

/** The settings above another page, with a way back to it. */
export const openSettings = (): Promise<void> =>
  openPage<void>(close => (
    <>
      <ScreenHeaderBar
        leading={<HeaderIconButton icon="back" tooltip="Volver" onSelect={close} />}
        title={<MetallicTitle text="AJUSTES" fontSize={18} letterSpacing={1.8} />}
        centerTitle
      />
      <StateMessage icon="settings" title="Ajustes" />
    </>
  ))
