import { observer } from 'mobx-react-lite'
import { ChannelListPanel } from '../playback/ChannelListPanel'
import { TvChaptersPanel } from './panels/TvChaptersPanel'
import { TvGroupsPanel } from './panels/TvGroupsPanel'
import { TvSidePanelFrame } from './panels/TvSidePanelFrame'
import { TvTrackPanel } from './panels/TvTrackPanel'
import styles from './TvPlayerPanels.module.css'
import type { TvPlayerState } from './TvPlayerState'

/** The open panel over the picture. A click outside the panel closes it. */
export const TvPlayerPanels = observer(({ player }: { player: TvPlayerState }) => (
  <div data-layer>
    <div className={styles.scrim} onClick={() => player.closePanel()} />
    <OpenPanel player={player} />
  </div>
))

const OpenPanel = observer(({ player }: { player: TvPlayerState }) => {
  const { panel, input, playback, zapping, tracks } = player
  const close = () => player.closePanel()
  /** Wraps a choice so that it also closes the panel, which makes the picture visible again. */
  const closing =
    <Value,>(choose: (value: Value) => void) =>
    (value: Value) => {
      choose(value)
      close()
    }
  switch (panel) {
    case 'channels':
      return (
        <ChannelListPanel
          channels={zapping.zapList?.channels ?? []}
          onNearEnd={zapping.zapList?.loadMore}
          hasMore={zapping.zapList?.loadAll !== undefined}
          currentChannel={playback.channel}
          onSelectChannel={channel => void player.pickChannel(channel)}
          listLabel={input.zapList?.label || 'CANALES'}
        />
      )
    case 'groups':
      return (
        <TvSidePanelFrame title="GRUPOS FAVORITOS" width={380} onClose={close}>
          <TvGroupsPanel
            groups={input.zapList?.favoriteGroups ?? []}
            currentGroup={input.zapList?.label}
            onSelect={group => player.pickGroup(group)}
          />
        </TvSidePanelFrame>
      )
    case 'audio':
      return (
        <TvSidePanelFrame title="AUDIO / IDIOMA" width={380} onClose={close}>
          <TvTrackPanel
            kind="audio"
            tracks={tracks.audio}
            onSelect={closing(id => tracks.chooseAudio(id!))}
          />
        </TvSidePanelFrame>
      )
    case 'subtitles':
      return (
        <TvSidePanelFrame title="SUBTÍTULOS" width={380} onClose={close}>
          <TvTrackPanel
            kind="subtitles"
            tracks={tracks.subtitles}
            onSelect={closing(id => tracks.chooseSubtitles(id))}
          />
        </TvSidePanelFrame>
      )
    case 'chapters':
      return (
        input.episodeQueue && (
          <TvSidePanelFrame title="CAPÍTULOS" width={420} onClose={close}>
            <TvChaptersPanel
              queue={input.episodeQueue}
              isWatched={id => player.isWatched(id)}
              onSelect={place => void player.playEpisode(place)}
            />
          </TvSidePanelFrame>
        )
      )
    default:
      return null
  }
})
