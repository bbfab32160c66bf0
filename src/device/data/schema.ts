import type Database from 'better-sqlite3'
import { NewerStoreError } from '../../core/newerStore'

/**
 * The items of each provider and kind are stored in editions: an import writes a new one next to the old, and one small
 * change at the end switches between them. Every edition has its own range of ids for its groups and items (see
 * `editions.ts`), so that its rows are stored together and no id is ever reused. Names are stored a second time in
 * searchable form (`nameKey`), because SQLite itself only ignores case for A to Z.
 */
const firstVersion = `
  CREATE TABLE IptvProvider (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    isM3u INTEGER NOT NULL,
    isActive INTEGER NOT NULL,
    m3uUrl TEXT,
    xtreamBaseUrl TEXT,
    xtreamUser TEXT,
    channelCount INTEGER NOT NULL,
    createdAt INTEGER NOT NULL,
    lastUpdated INTEGER NOT NULL,
    lastSyncAt INTEGER,
    lastSyncStatus TEXT,
    lastSyncMessage TEXT,
    legalAcceptedAt INTEGER,
    legalAcceptedVersion INTEGER,
    excludeArabic INTEGER NOT NULL,
    showAdultContent INTEGER NOT NULL,
    showArabicContent INTEGER NOT NULL,
    customColor INTEGER,
    iconName TEXT
  );

  CREATE TABLE Edition (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    providerId INTEGER NOT NULL,
    type INTEGER NOT NULL,
    state TEXT NOT NULL CHECK (state IN ('written', 'current', 'retired'))
  );
  CREATE UNIQUE INDEX currentEdition ON Edition (providerId, type) WHERE state = 'current';

  CREATE TABLE StreamGroup (
    id INTEGER PRIMARY KEY,
    editionId INTEGER NOT NULL,
    name TEXT NOT NULL,
    key TEXT NOT NULL
  );

  CREATE TABLE StreamItem (
    id INTEGER PRIMARY KEY,
    groupId INTEGER NOT NULL,
    name TEXT NOT NULL,
    url TEXT NOT NULL,
    logo TEXT,
    countryCode TEXT NOT NULL,
    languageTag TEXT,
    qualityTag TEXT,
    resolution TEXT,
    bitrate INTEGER,
    currentProgram TEXT,
    isAdultContent INTEGER NOT NULL,
    isArabic INTEGER NOT NULL,
    isFavorite INTEGER NOT NULL,
    lastWatched INTEGER,
    positionInSeconds INTEGER NOT NULL,
    additionalInfoJson TEXT,
    rawData TEXT,
    addressHash INTEGER NOT NULL,
    nameKey TEXT NOT NULL
  );
  CREATE INDEX streamsOfGroup ON StreamItem (groupId);
  -- For searches by name or address, which then read a tenth of the data. Starts with the id, so that imports only
  -- append to it.
  CREATE INDEX searchStreams ON StreamItem (id, addressHash, nameKey);
  CREATE INDEX favoriteStreams ON StreamItem (id) WHERE isFavorite = 1;
  CREATE INDEX unmarkedArabicStreams ON StreamItem (id) WHERE languageTag = 'AR' AND isArabic = 0;

  CREATE TABLE CategoryItem (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    providerId INTEGER NOT NULL,
    type INTEGER NOT NULL,
    name TEXT NOT NULL,
    itemCount INTEGER NOT NULL
  );
  CREATE INDEX categoriesOfProvider ON CategoryItem (providerId, type);

  CREATE TABLE WatchHistory (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    providerId INTEGER NOT NULL,
    streamId TEXT NOT NULL,
    episodeId TEXT NOT NULL,
    seasonNumber INTEGER NOT NULL,
    type INTEGER NOT NULL,
    name TEXT NOT NULL,
    displayName TEXT,
    logo TEXT,
    lastPosition INTEGER NOT NULL,
    totalDuration INTEGER NOT NULL,
    isFinished INTEGER NOT NULL,
    updatedAt INTEGER NOT NULL
  );
  CREATE UNIQUE INDEX watchedOnce ON WatchHistory (providerId, streamId, episodeId);
`

/** Unused: searches ignore accents themselves. It stays because every store already has this column. */
const foldedNames = 'ALTER TABLE Edition ADD COLUMN hasFoldedNames INTEGER NOT NULL DEFAULT 0'

/** Names of the one-off tasks already done in this store. */
const doneOnce = 'CREATE TABLE DoneOnce (name TEXT PRIMARY KEY) WITHOUT ROWID'

/** The kinds missing after a partial import, which the next refresh loads, for example "series,movie". */
const failedKinds = `ALTER TABLE IptvProvider ADD COLUMN failedKinds TEXT NOT NULL DEFAULT ''`

const watchedVerdicts = `
  ALTER TABLE WatchHistory ADD COLUMN isLastEpisode INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE WatchHistory ADD COLUMN isAdult INTEGER;
`

/**
 * Maps a title's key to its items (see `titleKeys.ts`). The primary key starts with the edition, so that each import
 * appends at the end. `titleKeyVersion` is the version of the name reader that made an edition's keys; 0 if it has none
 * yet.
 */
const titleKeys = `
  CREATE TABLE TitleKey (
    editionId INTEGER NOT NULL,
    keyHash INTEGER NOT NULL,
    itemNumber INTEGER NOT NULL,
    year INTEGER,
    PRIMARY KEY (editionId, keyHash, itemNumber)
  ) WITHOUT ROWID;
  ALTER TABLE Edition ADD COLUMN titleKeyVersion INTEGER NOT NULL DEFAULT 0;
`

/** Favourites missing from the list, perhaps temporarily (see `FollowedItems`). */
const missingFavorites = `
  CREATE TABLE MissingFavorite (
    providerId INTEGER NOT NULL,
    url TEXT NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (providerId, url)
  ) WITHOUT ROWID`

/**
 * Records how each re-import of a list changed the addresses of favourites, as {"old address": "new address"}. The
 * preferences store these addresses, too, and are updated from these records in order. The new columns help to find
 * favourites that were missing from a list when they return.
 */
const favoriteMoves = `
  CREATE TABLE FavoriteMoves (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    providerId INTEGER NOT NULL,
    addresses TEXT NOT NULL
  );
  ALTER TABLE MissingFavorite ADD COLUMN type INTEGER;
  ALTER TABLE MissingFavorite ADD COLUMN categoryName TEXT;
`

/** Identifies an episode after its id has changed. */
const episodeNumbers = 'ALTER TABLE WatchHistory ADD COLUMN episodeNumber INTEGER NOT NULL DEFAULT 0'

/** The `MovedGroup`s of a re-import, for the preferences. */
const movedGroups = `ALTER TABLE FavoriteMoves ADD COLUMN movedGroups TEXT NOT NULL DEFAULT '[]'`

/** Each upgrades a store from the previous version; the store records how many were applied. */
export const schemaVersions = [
  firstVersion,
  foldedNames,
  doneOnce,
  failedKinds,
  watchedVerdicts,
  titleKeys,
  missingFavorites,
  favoriteMoves,
  episodeNumbers,
  movedGroups,
]

export function upgradeSchema(db: Database.Database) {
  const versionOfStore = () => db.pragma('user_version', { simple: true }) as number
  if (versionOfStore() === schemaVersions.length) return
  const upgrade = db.transaction(() => {
    const done = versionOfStore()
    if (done > schemaVersions.length)
      throw new NewerStoreError(
        `The store has version ${done}, but this player only knows ${schemaVersions.length}.`,
      )
    for (const version of schemaVersions.slice(done)) db.exec(version)
    db.pragma(`user_version = ${schemaVersions.length}`)
  })
  upgrade.immediate()
}
