import { buildEpisodeUrl, parseXtreamSeriesUrl, seriesStreamUrlFor } from '../../core/addresses/seriesAddress'
import {
  findProviderForItem,
  type IptvProvider,
  type SeriesEpisode,
  type StreamItem,
  streamItemKey,
  type WatchHistory,
  type WatchProgressRecord,
} from '../../core/catalogue'
import type { EpisodeQueue, PlaybackProgressContext } from '../../core/player/playback'
import { formatPlaybackTime } from '../../core/time/playbackTime'
import { episodeResumeSeconds, filmResumeSeconds } from '../../core/watching/resume'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import type { AppObjects } from '../window/AppObjects'
import { askToResume } from './askToResume'
import { openPlayer } from './openPlayer'
import type { ChannelZapList, PlayerInput } from './playback/playerInput'

export type { ChannelZapList } from './playback/playerInput'

export type Playable =
  | { type: 'live'; channel: StreamItem; zapList?: ChannelZapList }
  | { type: 'movie'; film: StreamItem }
  | {
      type: 'episode'
      series: StreamItem
      /** The season, for the next episode and the list of episodes. */
      episodes: readonly SeriesEpisode[]
      index: number
      seasonNumber: number
    }
  /** Has no progress and no parental lock: it is what the viewer has downloaded. */
  | { type: 'download'; url: string; title: string }

export interface StartOptions {
  /**
   * Where a film or episode begins: the viewer is asked (unless said otherwise), it goes on by itself, begins anew, or
   * at a second that the screen knows already.
   */
  from?: 'ask' | 'whereLeft' | 'start' | number
  /** Enters it among what was watched before anything plays. On unless said otherwise. */
  entersHistory?: boolean
  /** How the question writes the time; "01:05" unless said otherwise. */
  formatPosition?: (seconds: number) => string
}

/** What a title needs on its way to the player. */
interface Title {
  item: StreamItem
  input: PlayerInput
  /** As it stands in the history until something was watched. */
  record: Omit<WatchProgressRecord, 'position' | 'duration'>
  resumeSeconds?: (newestFirst: WatchHistory[], options: { asks: boolean }) => number | undefined
}

let isStarting = false

/**
 * The one way to a player, for every screen: parental lock, where to go on, history, player. Resolves when the player
 * is closed again; false when nothing was played, because the lock stayed shut or there is no list.
 *
 *     await startPlayback(app, { type: 'live', channel, zapList: { channels, label: 'TODOS' } })
 */
export async function startPlayback(
  app: AppObjects,
  what: Playable,
  options: StartOptions = {},
): Promise<boolean> {
  // A second tap while the first is still on its way.
  if (isStarting) return false
  isStarting = true
  let input: PlayerInput | undefined
  try {
    input = await prepare(app, what, options)
  } finally {
    isStarting = false
  }
  if (!input) return false
  await openPlayer(input)
  return true
}

async function prepare(
  app: AppObjects,
  what: Playable,
  { from = 'ask', entersHistory = true, formatPosition = formatPlaybackTime }: StartOptions,
): Promise<PlayerInput | undefined> {
  if (what.type === 'download') return { url: what.url, title: what.title, isLive: false }
  const title = titleOf(app, what)
  if (!title || !(await checkParentalForItem(app, title.item))) return undefined
  const { record, input } = title
  const { data } = app.device

  let position = typeof from === 'number' ? from : undefined
  if (title.resumeSeconds && (from === 'ask' || from === 'whereLeft')) {
    // Without its history a title begins at its start.
    const watched = await data.findWatchHistoryForStream(record.streamId, record.providerId).catch(() => [])
    position = title.resumeSeconds(watched, { asks: from === 'ask' })
    if (position && from === 'ask' && !(await askToResume(formatPosition(position)))) position = undefined
  }
  if (entersHistory) {
    await data
      .saveWatchProgress({ ...record, position: position ?? 0, duration: 0 })
      .catch(error => console.warn('[startPlayback] history:', error))
  }
  return position ? { ...input, resumeSeconds: position } : input
}

/** Undefined without a list that it could belong to, and for an episode that has no address. */
function titleOf({ catalog }: AppObjects, what: Exclude<Playable, { type: 'download' }>): Title | undefined {
  const item = what.type === 'live' ? what.channel : what.type === 'movie' ? what.film : what.series
  const providerId = findProviderForItem(catalog.providers, item)?.id
  if (providerId === undefined) return undefined
  const identity = { providerId, streamId: streamItemKey(item), name: item.name, logo: item.logo }
  if (what.type === 'live') return channelTitle(what, identity)
  if (what.type === 'movie') return filmTitle(what, identity)
  return episodeTitle(what, identity, catalog.providers)
}

type Identity = Pick<PlaybackProgressContext, 'providerId' | 'streamId' | 'name' | 'logo'>

function channelTitle({ channel, zapList }: Playable & { type: 'live' }, identity: Identity): Title {
  const { url, name, type } = channel
  return {
    item: channel,
    input: { url, title: name, isLive: type === 'live', channel, ...(zapList && { zapList }) },
    record: { ...identity, type: 'live' },
  }
}

function filmTitle({ film }: Playable & { type: 'movie' }, identity: Identity): Title {
  const { url, name } = film
  const record = { ...identity, type: 'movie', episodeId: '', seasonNumber: 0 } as const
  return {
    item: film,
    input: {
      ...{ url, title: name, isLive: false },
      progressContext: { ...record, displayName: name },
    },
    record,
    resumeSeconds: (records, { asks }) => filmResumeSeconds(records, { latestOnly: !asks }),
  }
}

function episodeTitle(
  { series, episodes, index, seasonNumber }: Playable & { type: 'episode' },
  identity: Identity,
  providers: readonly IptvProvider[],
): Title | undefined {
  const address = parseXtreamSeriesUrl(seriesStreamUrlFor(series, providers) ?? '')
  const episode = episodes[index]
  if (!address || !episode) return undefined
  const episodeQueue: EpisodeQueue = {
    ...{ series, seasonNumber, episodes, currentIndex: index },
    urlFor: ({ id, containerExtension }) => buildEpisodeUrl(address, id, containerExtension),
    titleFor: ({ title, episodeNumber }) => `${series.name} — ${title || `Episodio ${episodeNumber}`}`,
  }
  const title = episodeQueue.titleFor(episode)
  const url = episodeQueue.urlFor(episode)
  const record = { ...identity, type: 'series', episodeId: episode.id, seasonNumber } as const
  const label = `T${seasonNumber} E${episode.episodeNumber}`
  return {
    item: series,
    input: {
      ...{ url, title, isLive: false, episodeQueue, watchedEpisodeId: episode.id },
      progressContext: { ...record, displayName: title },
    },
    record: { ...record, displayName: episode.title ? `${label} · ${episode.title}` : label },
    resumeSeconds: (records, { asks }) => episodeResumeSeconds(records, episode.id, { alsoNearEnd: asks }),
  }
}
