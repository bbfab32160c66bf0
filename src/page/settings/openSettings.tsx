import { SectionPlaceholder } from '../app/SectionPlaceholder'
import { HeaderIconButton, MetallicTitle, ScreenHeaderBar } from '../ui/frame'
import { openPage } from '../ui/routes'

/** The settings above another page, with a way back to it. */
export const openSettings = (): Promise<void> =>
  openPage<void>(close => (
    <>
      <ScreenHeaderBar
        leading={<HeaderIconButton icon="back" tooltip="Volver" onSelect={close} />}
        title={<MetallicTitle text="AJUSTES" fontSize={18} letterSpacing={1.8} />}
        centerTitle
      />
      <SectionPlaceholder icon="settings" name="Ajustes" />
    </>
  ))
