import type { PreferenceValue } from '../../core/preferences'

/** What the page may request from the machine itself. */
export interface PlatformApi {
  profile(): Promise<DeviceProfile>
  preferences: PreferencesApi
  parentalPin: ParentalPinApi
  deviceLock: DeviceLockApi
  /** Web pages that the player links to. Links without an address aren't shown. */
  webPages(): Promise<WebPages>
  /** Text on the desktop's clipboard, "" if there is none; undefined if the device can't access it. */
  readClipboard(): Promise<string | undefined>
  /** False if the device can't access the desktop's clipboard. */
  writeClipboard(text: string): Promise<boolean>
  /**
   * Opens http, https and mailto addresses outside the player. False for any other address, or if no program opened it.
   */
  openExternal(address: string): Promise<boolean>
  /** Deletes all pictures cached on disk. */
  emptyArtwork(): Promise<void>
}

export interface DeviceProfile {
  /** Stays the same as long as the data folder exists. */
  id: string
  isTvDevice: boolean
  manufacturer: string
  /** The device's language and country, as in "es-ES". */
  locale: string
  /** Set if the player has a locale of its own (TELVANE_LOCALE), which then overrides the browser's language. */
  chosenLocale?: string
}

export interface ParentalPinApi {
  exists(): Promise<boolean>
  /** False if no PIN is stored. */
  matches(pin: string): Promise<boolean>
  set(pin: string): Promise<void>
  remove(): Promise<void>
}

/** Checks that the user is the device's owner. Screens use it through `authenticateWithBiometrics`. */
export interface DeviceLockApi {
  isEnrolled(): Promise<boolean>
  /** True for 30 s after five wrong codes. During that time, even the right code is refused. */
  isLockedOut(): Promise<boolean>
  opensWith(code: string): Promise<boolean>
}

export interface WebPages {
  /**
   * Where the linking pages are: append "/vincular" for the one that phones open, or "/tv" for televisions. Missing if
   * other devices can't reach them.
   */
  linking?: string
  /** Where users create their own key for the AI model. */
  keys: string
  vpn?: string
  /** An e-mail address. */
  support?: string
  /** Start of a trailer's address, to which the video's key is appended. */
  trailer: string
  /** The metadata service's website, where a title's page is "movie/603" or "tv/1399". */
  titles: string
}

export interface PreferencesApi {
  all(): Promise<Record<string, PreferenceValue>>
  set(key: string, value: PreferenceValue): Promise<void>
  remove(key: string): Promise<void>
  /** Reports changes that were not made by this window. */
  subscribe(listener: (change: PreferenceChange) => void): Promise<Disposable>
}

export interface PreferenceChange {
  key: string
  value?: PreferenceValue
}
