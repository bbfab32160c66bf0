import type { SeriesEpisode } from '../../core/catalog'
import type { EpisodeQueue } from '../../core/player/episodes'
import { twoDigits } from '../../core/time/playbackTime'
import { ownEpisodeTitle } from '../../core/titles/seasons'
import { shownTitle } from '../../core/titles/shownTitle'

interface EpisodeTexts extends Pick<EpisodeQueue, 'titleFor' | 'displayNameFor'> {
  /**
   * Name stored in the history when the player is opened with this episode. Replaced by `displayNameFor` once progress
   * is saved.
   */
  firstDisplayName: (episode: SeriesEpisode, seasonNumber: number) => string
}

/** Returns how a series' episodes are named in the player and in the history. The TV layout uses formats of its own. */
export function episodeTexts(seriesName: string, { tvLayout }: { tvLayout: boolean }): EpisodeTexts {
  const series = shownTitle({ name: seriesName })
  const own = (episode: SeriesEpisode) => ownEpisodeTitle(episode, seriesName)
  if (tvLayout) {
    /** "E05 · Piloto" */
    const displayNameFor = (episode: SeriesEpisode) =>
      [`E${twoDigits(episode.episodeNumber)}`, own(episode)].filter(Boolean).join(' · ')
    return {
      titleFor: episode => `${series} — E${twoDigits(episode.episodeNumber)} ${own(episode)}`.trim(),
      displayNameFor,
      firstDisplayName: displayNameFor,
    }
  }
  const titleFor = (episode: SeriesEpisode) =>
    `${series} — ${own(episode) || `Episodio ${episode.episodeNumber}`}`
  return {
    titleFor,
    displayNameFor: titleFor,
    firstDisplayName: (episode, seasonNumber) =>
      [`T${seasonNumber} E${episode.episodeNumber}`, own(episode)].filter(Boolean).join(' · '),
  }
}
