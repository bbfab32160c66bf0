/*
 * Builds the objects that the screens share and connects them to the device's services. The order
 * follows the dependencies: the guide goes into the catalog, the catalog into the import notifier,
 * and all of them into `objects`. The background work and the session gate come last, because they
 * receive the finished objects. The caller gets the gate and the background work back along with
 * `objects`.
 */
import { followListOwners } from '../account/listOwners'
import { CatalogState } from '../data/CatalogState'
import { SeriesInfoCache } from '../details/SeriesInfoCache'
import { Downloads } from '../downloads/Downloads'
import { AiStatus } from '../search/AiStatus'
import { openExplore } from '../search/explore/openExplore'
import { openSettings } from '../settings/openSettings'
import { ImportNotifier } from '../sources/imports/ImportNotifier'
import { SetupGateState } from '../sources/SetupGateState'
import { XmlEpgService } from '../sources/XmlEpgService'
import { closeToFirstPage, showSnackBar } from '../ui/routes'
import { recordedSpeech } from '../ui/voice/VoiceSearchService'
import type { AppObjects } from '../window/AppObjects'
import { deviceLocale } from '../window/language'
import { windowLayout } from '../window/layout'
import { serveSectionPages } from '../window/sectionPages'
import type { AppBootstrap, StartedApp } from './AppBootstrap'
import { BackgroundStart } from './BackgroundStart'
import { SessionGate } from './SessionGate'

/** Creates everything that the screens share. Called once the database is open. */
export function startApp({
  device,
  preferences,
  colorPreset,
  locale,
  currentUser,
}: AppBootstrap): StartedApp {
  const { data, sources, platform } = device
  const { isTvDevice } = windowLayout
  // A function rather than a value, so that the setup gate and the session gate ask the database
  // at the moment they need the answer.
  const hasUsableStoredProvider = () => data.hasUsableProvider()

  const guide = new XmlEpgService(device.guide)
  const seriesInfo = new SeriesInfoCache(address => device.discovery.fetchXtreamSeriesInfo(address))
  const catalog = new CatalogState({
    data,
    preferences,
    parentalPin: platform.parentalPin,
    guide,
    locale,
    isTvDevice,
  })
  const imports = new ImportNotifier({
    catalog,
    data,
    sources,
    isTvDevice,
    // Import messages stay for 8 seconds.
    tell: text => showSnackBar(text, { durationMs: 8000 }),
    emptyArtwork: () => platform.emptyArtwork(),
  })
  const aiStatus = new AiStatus(device.search)
  recordedSpeech.transcriber = {
    // A getter, because the AI status can change after the start. A plain property would keep the
    // value it had here.
    get isReady() {
      return aiStatus.isActive
    },
    transcribe: (sound, type) => device.search.writeDown(sound, type, deviceLocale()),
  }
  const setupGate = new SetupGateState(hasUsableStoredProvider)
  const objects: AppObjects = {
    device,
    preferences,
    currentUser,
    catalog,
    imports,
    // TVs don't keep downloads.
    downloads: new Downloads(isTvDevice ? undefined : device.downloads),
    guide,
    aiStatus,
    seriesInfo,
    colorPreset,
    locale,
    setupGate,
  }

  // Needs the complete `objects`, so it can't move above them.
  followListOwners(objects)
  serveSectionPages({ discover: openExplore, settings: openSettings })

  const background = new BackgroundStart(objects, isTvDevice, {
    // The player calls are wrapped in functions, which leaves their timing to `BackgroundStart`.
    startWatchProgressSync: () => device.player.startWatchProgressSync(),
    ensureEngineReady: () => device.player.ensureEngineReady(),
  })
  // Gets the same setup gate, catalog and import notifier as the screens, so both sides see one
  // state.
  const gate = new SessionGate({
    currentUser,
    account: device.account,
    preferences,
    hasUsableStoredProvider,
    setupGate,
    catalog,
    imports,
    background,
    isTvDevice,
    closePages: closeToFirstPage,
  })
  return { objects, gate, background }
}
