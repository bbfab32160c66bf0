import { buildEpisodeUrl, parseXtreamSeriesUrl, seriesStreamUrlFor } from '../../core/addresses/seriesAddress'
import {
  findProviderForItem,
  type IptvProvider,
  newStreamItem,
  type StreamItem,
  streamItemKey,
  type WatchHistory,
  type WatchProgressRecord,
} from '../../core/catalog'
import { log } from '../../core/log'
import { type EpisodeQueue, type Seasons, seasonNumberOf } from '../../core/player/episodes'
import type { PlaybackProgressContext } from '../../core/player/playback'
import { formatPlaybackTime } from '../../core/time/playbackTime'
import { isAdultItem } from '../../core/titles/adult'
import { shownTitle } from '../../core/titles/shownTitle'
import { episodeResumeSeconds, filmResumeSeconds } from '../../core/watching/resume'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import type { AppObjects } from '../window/AppObjects'
import { windowLayout } from '../window/layout/windowLayout'
import { askToResume } from './askToResume'
import { episodeTexts } from './episodeTexts'
import { listedQueue } from './listedQueue'
import { openPlayer } from './openPlayer'
import type { ScreenPlayer } from './PlayerController'
import {
  type ChannelZapList,
  inputForEpisode,
  type PlayerInput,
  type PlayerResult,
} from './playback/playerInput'

export type { ChannelZapList } from './playback/playerInput'

export type Playable =
  | {
      type: 'live'
      channel: StreamItem
      zapList?: ChannelZapList
      /** A preview's player that shows the channel: it goes on in the large one, which closes it. */
      playing?: ScreenPlayer
    }
  | { type: 'movie'; film: StreamItem }
  | {
      type: 'episode'
      series: StreamItem
      /** All that are known: players offer the other episodes, too, and go on with the next. */
      seasons: Seasons
      seasonKey: string
      /** Among the episodes of that season. */
      index: number
      /** There may be more than is known now. */
      isPartial?: boolean
    }
  /** What the viewer has downloaded. It has no progress. */
  | { type: 'download'; url: string; title: string; isAdult: boolean }

export interface StartOptions {
  /**
   * Where a film or episode begins: the viewer is asked (unless said otherwise), it goes on by itself, begins anew, or
   * at a second that the screen knows already.
   */
  from?: 'ask' | 'whereLeft' | 'start' | number
  /** Enters it among what was watched before anything plays. On unless said otherwise. */
  entersHistory?: boolean
  /** On the TV the viewer comes back here, and not to the section of what was playing. */
  returnsToOpener?: boolean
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
 * is closed again; undefined when nothing was played, because the lock stayed shut, the viewer left the question where to
 * go on, or there is no list.
 *
 *     const zapList = { channels, label: 'TODOS', favoriteGroups: catalog.favorites.groupsOf('live') }
 *     const watched = await startPlayback(app, { type: 'live', channel, zapList })
 *     if (watched?.chosenGroup) selectGroup(watched.chosenGroup)
 */
export async function startPlayback(
  app: AppObjects,
  what: Playable,
  options: StartOptions = {},
): Promise<PlayerResult | undefined> {
  // A second tap while the first is still on its way.
  if (isStarting) return undefined
  isStarting = true
  let input: PlayerInput | undefined
  try {
    input = await prepare(app, what, options)
  } finally {
    isStarting = false
  }
  return input && (await openPlayer(input))
}

async function prepare(
  app: AppObjects,
  what: Playable,
  {
    from = 'ask',
    entersHistory = true,
    returnsToOpener = false,
    formatPosition = formatPlaybackTime,
  }: StartOptions,
): Promise<PlayerInput | undefined> {
  if (what.type === 'download') {
    const { url, title, isAdult } = what
    const item = newStreamItem({ url, name: title, categoryName: '', isAdultVerdict: isAdult })
    return (await checkParentalForItem(app, item)) ? { url, title, isLive: false } : undefined
  }
  const title = titleOf(app, await asListedToday(app, what))
  if (!title || !(await checkParentalForItem(app, title.item))) return undefined
  const { record, input } = title
  const { data } = app.device

  let position = typeof from === 'number' ? from : undefined
  if (title.resumeSeconds && (from === 'ask' || from === 'whereLeft')) {
    // Without its history a title begins at its start.
    const watched = await data.findWatchHistoryForStream(record.streamId, record.providerId).catch(() => [])
    position = title.resumeSeconds(watched, { asks: from === 'ask' })
    if (position && from === 'ask') {
      const goesOn = await askToResume(formatPosition(position))
      // To begin anew would cost the place.
      if (goesOn === undefined) return undefined
      if (!goesOn) position = undefined
    }
  }
  // On phones and tablets a film or episode always is there as soon as it opens.
  if (entersHistory || (what.type !== 'live' && !windowLayout.layout.tvLayout)) {
    await data
      .saveWatchProgress({ ...record, position: position ?? 0, duration: 0 })
      .catch(error => log.warn('[startPlayback] history:', error))
  }
  const episodeQueue = what.type === 'movie' ? await listedQueue(app, what.film) : undefined
  return {
    ...input,
    ...(episodeQueue && { episodeQueue }),
    ...(position && { resumeSeconds: position }),
    ...(returnsToOpener && { returnsToOpener }),
  }
}

/** The address of a film may hold for a day, and its page be older than its list. */
async function asListedToday<Title extends Playable>({ device }: AppObjects, what: Title): Promise<Title> {
  if (what.type !== 'movie' || what.film.id <= 0) return what
  const film = await device.data.findItemToday(what.film).catch(() => null)
  return film ? { ...what, film } : what
}

/** Undefined without a list that it could belong to, and for an episode that has no address. */
function titleOf({ catalog }: AppObjects, what: Exclude<Playable, { type: 'download' }>): Title | undefined {
  const item = what.type === 'live' ? what.channel : what.type === 'movie' ? what.film : what.series
  const providerId = findProviderForItem(catalog.providers, item)?.id
  if (providerId === undefined) return undefined
  const { name, logo } = item
  const identity = { providerId, streamId: streamItemKey(item), name, logo, isAdult: isAdultItem(item) }
  if (what.type === 'live') return channelTitle(what, identity)
  if (what.type === 'movie') return filmTitle(what, identity)
  return episodeTitle(what, identity, catalog.providers)
}

type Identity = Pick<PlaybackProgressContext, 'providerId' | 'streamId' | 'name' | 'logo' | 'isAdult'>

function channelTitle({ channel, zapList, playing }: Playable & { type: 'live' }, identity: Identity): Title {
  const { url, name, type } = channel
  return {
    item: channel,
    input: { url, title: name, isLive: type === 'live', channel, playing, ...(zapList && { zapList }) },
    record: { ...identity, type: 'live' },
  }
}

function filmTitle({ film }: Playable & { type: 'movie' }, identity: Identity): Title {
  const { url, name } = film
  // Plain lists have an item for each episode of a series.
  const type = film.type === 'series' ? 'series' : 'movie'
  const record = { ...identity, type, episodeId: '', seasonNumber: 0, displayName: name } as const
  return {
    item: film,
    input: { url, title: shownTitle(film), isLive: false, progressContext: record },
    record,
    resumeSeconds: (records, { asks }) => filmResumeSeconds(records, { latestOnly: !asks }),
  }
}

function episodeTitle(
  { series, seasons, seasonKey, index, isPartial }: Playable & { type: 'episode' },
  identity: Identity,
  providers: readonly IptvProvider[],
): Title | undefined {
  const address = parseXtreamSeriesUrl(seriesStreamUrlFor(series, providers) ?? '')
  const episode = seasons[seasonKey]?.[index]
  if (!address || !episode) return undefined
  const { firstDisplayName, ...texts } = episodeTexts(series.name, windowLayout.layout)
  const episodeQueue: EpisodeQueue = {
    series,
    seasons,
    seasonKey,
    index,
    ...(isPartial && { isPartial }),
    urlFor: ({ id, containerExtension }) => buildEpisodeUrl(address, id, containerExtension),
    ...texts,
  }
  const seasonNumber = seasonNumberOf(seasonKey)
  const record = {
    ...identity,
    type: 'series',
    episodeId: episode.id,
    seasonNumber,
    episodeNumber: episode.episodeNumber,
    displayName: firstDisplayName(episode, seasonNumber),
  } as const
  const input = inputForEpisode({ episodeQueue, progressContext: record }, episodeQueue)
  return (
    input && {
      item: series,
      input,
      record,
      resumeSeconds: (records, { asks }) => episodeResumeSeconds(records, episode.id, { alsoNearEnd: asks }),
    }
  )
}
