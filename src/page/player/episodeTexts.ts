import type { SeriesEpisode } from '../../core/catalogue'
import type { EpisodeQueue } from '../../core/player/episodes'
import { twoDigits } from '../../core/time/playbackTime'

interface EpisodeTexts extends Pick<EpisodeQueue, 'titleFor' | 'displayNameFor'> {
  /** In the history until something was watched. */
  firstDisplayName: (episode: SeriesEpisode, seasonNumber: number) => string
}

/** "E05 · Piloto" */
const tvDisplayName = ({ episodeNumber, title }: SeriesEpisode) =>
  [`E${twoDigits(episodeNumber)}`, title].filter(Boolean).join(' · ')

/** What an episode is called while it plays and in the history: the TV has texts of its own. */
export function episodeTexts(seriesName: string, { tvLayout }: { tvLayout: boolean }): EpisodeTexts {
  if (tvLayout) {
    return {
      titleFor: ({ episodeNumber, title }) => `${seriesName} — E${twoDigits(episodeNumber)} ${title}`.trim(),
      displayNameFor: tvDisplayName,
      firstDisplayName: tvDisplayName,
    }
  }
  const titleFor = ({ title, episodeNumber }: SeriesEpisode) =>
    `${seriesName} — ${title || `Episodio ${episodeNumber}`}`
  return {
    titleFor,
    displayNameFor: titleFor,
    firstDisplayName: ({ episodeNumber, title }, seasonNumber) =>
      [`T${seasonNumber} E${episodeNumber}`, title].filter(Boolean).join(' · '),
  }
}
