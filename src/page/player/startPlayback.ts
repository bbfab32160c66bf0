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
import { renewedZapList } from './renewedZapList'

export type { ChannelZapList } from './playback/playerInput'

export type Playable =
  | {
      type: 'live'
      channel: StreamItem
      zapList?: ChannelZapList
      /**
       * The preview's player, if it already shows the channel. The full-screen player takes it over, and closes it when
       * the viewer leaves. If nothing is played, the caller has to close it.
       */
      playing?: ScreenPlayer
    }
  | { type: 'movie'; film: StreamItem }
  | {
      type: 'episode'
      series: StreamItem
      /** All known seasons: players also offer the other episodes, and continue with the next. */
      seasons: Seasons
      seasonKey: string
      /** The episode's index in the season `seasonKey`. */
      index: number
      /** True if the server may have more episodes than `seasons`. */
      isPartial?: boolean
    }
  /** A downloaded file whose title is no longer in its list. Its progress isn't saved. */
  | { type: 'download'; url: string; title: string; isAdult: boolean }

export interface StartOptions {
  /**
   * Where a film or episode starts: ask the viewer (the default), resume without asking, start over, or start at the
   * given second.
   */
  from?: 'ask' | 'whereLeft' | 'start' | number
  /**
   * Whether the title is added to the watch history before it plays; true by default. On phones and tablets, films and
   * episodes are always added.
   */
  entersHistory?: boolean
  /**
   * If true, leaving the TV player returns to the page that opened it. By default, only a download does that; other
   * titles lead to the section for live TV, films or series.
   */
  returnsToOpener?: boolean
  /** Formats the position in the dialog that asks whether to resume; "01:05" by default. */
  formatPosition?: (seconds: number) => string
}

/** What is needed to play a title. */
interface Title {
  item: StreamItem
  input: PlayerInput
  /** The history record that is saved before the title plays. */
  record: Omit<WatchProgressRecord, 'position' | 'duration'>
  resumeSeconds?: (newestFirst: WatchHistory[], options: { asks: boolean }) => number | undefined
}

let isStarting = false

/**
 * Plays a title. All screens open the player with this function: it checks the parental lock, asks whether to resume,
 * and adds the title to the history. Resolves when the player is closed; undefined if nothing was played, because the
 * PIN wasn't entered, the question was dismissed, no provider or address was found for the title, or another title was
 * just being opened.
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
  // Ignores a second tap while the first is being handled.
  if (isStarting) return undefined
  isStarting = true
  let input: PlayerInput | undefined
  try {
    input = await prepare(app, what, options)
  } finally {
    isStarting = false
  }
  if (!input) return undefined
  const { zapList } = input
  if (!zapList || zapList.loadMore) return await openPlayer(input)
  const renewed = renewedZapList(app, zapList)
  try {
    return await openPlayer({ ...input, zapList: renewed })
  } finally {
    renewed[Symbol.dispose]()
  }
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
    // If the history can't be read, the title starts at the beginning.
    const watched = await data.findWatchHistoryForStream(record.streamId, record.providerId).catch(() => [])
    position = title.resumeSeconds(watched, { asks: from === 'ask' })
    if (position && from === 'ask') {
      const goesOn = await askToResume(formatPosition(position))
      // Plays nothing if the question is dismissed: starting over would lose the viewer's position.
      if (goesOn === undefined) return undefined
      if (!goesOn) position = undefined
    }
  }
  // On phones and tablets, a film or episode is always added to the history as soon as it opens.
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

/**
 * If the list of a film or channel has been reloaded since the screen that shows it was opened, returns its current
 * version, because addresses may be valid for only a day. Returns anything else unchanged.
 */
async function asListedToday<Title extends Playable>({ device }: AppObjects, what: Title): Promise<Title> {
  const find = async (item: StreamItem) =>
    (item.id > 0 && (await device.data.findItemToday(item).catch(() => null))) || item
  if (what.type === 'movie') return { ...what, film: await find(what.film) }
  // The preview continues at its own address.
  if (what.type === 'live' && !what.playing) return { ...what, channel: await find(what.channel) }
  return what
}

/**
 * Returns what is needed to play a channel, film or episode. Undefined if no provider matches the item, or if the
 * episode is missing or has no address.
 */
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
  // An item played as a film may be an episode, because M3U lists have a separate item for each episode.
  const type = film.type === 'series' ? 'series' : 'movie'
  const record = { ...identity, type, episodeId: '', seasonNumber: 0, displayName: name } as const
  return {
    item: film,
    input: { url, title: shownTitle(film), isLive: false, film, progressContext: record },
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
