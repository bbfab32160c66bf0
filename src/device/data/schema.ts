import type Database from 'better-sqlite3'
import { NewerStoreError } from '../../core/newerStore'

/**
 * The items of a provider and kind stand in editions: an import writes a new one beside the old, and one small change
 * at its end decides which is shown. Every edition has a range of numbers of its own for its groups and items (see
 * `editions.ts`), so what belongs together lies together and no number is ever used again. Names are stored a second
 * time in the form in which they are searched (`nameKey`): the engine itself ignores case only for A to Z.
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
  -- For searches by name or address: a tenth of what the rows themselves would be to read. It begins with the id so
  -- that an import only ever adds to its end.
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

/** Nobody reads this column: searches leave out accents by themselves. It stays, as every store has been through it. */
const foldedNames = 'ALTER TABLE Edition ADD COLUMN hasFoldedNames INTEGER NOT NULL DEFAULT 0'

/** What happens once in the life of a store and has happened. */
const doneOnce = 'CREATE TABLE DoneOnce (name TEXT PRIMARY KEY) WITHOUT ROWID'

/** As in "series,movie". */
const failedKinds = `ALTER TABLE IptvProvider ADD COLUMN failedKinds TEXT NOT NULL DEFAULT ''`

const watchedVerdicts = `
  ALTER TABLE WatchHistory ADD COLUMN isLastEpisode INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE WatchHistory ADD COLUMN isAdult INTEGER;
`

/**
 * From a title's key to the items that have it (see `titleKeys.ts`). It begins with the edition, so each import adds to
 * the end. `titleKeyVersion` tells by which reading of names an edition got its keys; 0 is none yet.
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

/** Favourites that the list has lost, perhaps for a time (see `FollowedItems`). */
const missingFavorites = `
  CREATE TABLE MissingFavorite (
    providerId INTEGER NOT NULL,
    url TEXT NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (providerId, url)
  ) WITHOUT ROWID`

/**
 * Where favourites have gone with each renewal of a list, as {"old address": "new address"}: the preferences remember
 * them, too, and follow one renewal after the other.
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

/** By it an episode is found again that has another id. */
const episodeNumbers = 'ALTER TABLE WatchHistory ADD COLUMN episodeNumber INTEGER NOT NULL DEFAULT 0'

/** Each brings a store from the version before to its own; the store remembers how many it has been through. */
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
]

export function upgradeSchema(db: Database.Database) {
  const versionOfStore = () => db.pragma('user_version', { simple: true }) as number
  if (versionOfStore() === schemaVersions.length) return
  const upgrade = db.transaction(() => {
    const done = versionOfStore()
    if (done > schemaVersions.length)
      throw new NewerStoreError(
        `The store has been through ${done} versions, and here are ${schemaVersions.length}.`,
      )
    for (const version of schemaVersions.slice(done)) db.exec(version)
    db.pragma(`user_version = ${schemaVersions.length}`)
  })
  upgrade.immediate()
}
