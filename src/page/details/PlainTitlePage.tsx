import { HeaderIconButton, ScreenHeaderBar } from '../ui/frame'
import { StateMessage } from '../ui/states/StateMessage'
import { bilingual } from '../window/language'
import type { TitlePageProps, TmdbTitlePageProps } from './titlePages'

/** Names a title that has no page of its own yet. */
export const PlainTitlePage = (props: TitlePageProps | TmdbTitlePageProps) => {
  const { kind, title } = 'item' in props ? { kind: props.item.type, title: props.item.name } : props.title
  return (
    <>
      <ScreenHeaderBar
        title={null}
        leading={
          <HeaderIconButton icon="back" tooltip={bilingual('Volver', 'Back')} onSelect={props.close} />
        }
      />
      <StateMessage icon={kind === 'series' ? 'series' : 'movie'} title={title} />
    </>
  )
}
