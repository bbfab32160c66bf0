/** What several screens can show, by one name each. They live in memory only: nothing here is stored. */

/** Which part of the catalogue a TV section browses. */
export type TvBrowsePanel = 'allGroups' | 'favoriteGroups' | 'favorites' | 'recents'

/** Where the remote is on a TV catalogue screen; series add the last two. */
export type TvFocusZone = 'sidebar' | 'toolbar' | 'grid' | 'preview' | 'seasons' | 'episodes'

/** The rows of the phone and tablet home: what everybody watches, or picks from the user's favourite groups. */
export type HomeRowsMode = 'trending' | 'discover'

/** How the user's own lists are explored. */
export type ExploreMode = 'genre' | 'voice'

/** Searching the user's lists, or discovering titles beyond them. */
export type SearchPanelMode = 'buscar' | 'descubrir'

export type LibrarySearchScope = 'all' | 'favorites'

/** Whether the groups of a prefix are shown alone, hidden, or neither. */
export type GroupPatternMode = 'none' | 'include' | 'exclude'

/** Decides which controls a player offers. */
export type ControlsContentKind = 'liveTv' | 'movieVod' | 'seriesEpisode'

/** The buttons of the TV player's control bar. */
export type TvPlayerAction =
  | 'playPause'
  | 'seekBack'
  | 'seekFwd'
  | 'channelPrev'
  | 'channelNext'
  | 'nextEpisode'
  | 'channels'
  | 'groups'
  | 'audio'
  | 'subtitles'
  | 'chapters'
  | 'speed'
  | 'videoFit'
  | 'mute'
  | 'exit'

export type TvPlayerPanel = 'none' | 'channels' | 'groups' | 'audio' | 'subtitles' | 'chapters'

/** Where the remote is in the TV player. */
export type TvPlayerZone = 'controls' | 'seekBar'

/** The lines of a result column in the TV search. */
export type TvSearchRowKind = 'header' | 'item' | 'seeMore'

/** The pages of the on-screen keyboards. */
export type TvKeyboardPage = 'abc' | 'num' | 'sym'

/** How far the search for services that show a title has come. */
export type WhereToWatchPhase = 'idle' | 'searching' | 'empty' | 'split'
