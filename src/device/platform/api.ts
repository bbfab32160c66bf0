import type { PreferenceValue } from '../../core/preferences'

/** What the page may ask of the machine itself. */
export interface PlatformApi {
  profile(): Promise<DeviceProfile>
  preferences: PreferencesApi
  parentalPin: ParentalPinApi
  deviceLock: DeviceLockApi
  /** Web pages that the player leads to; those without an address are not offered. */
  webPages(): Promise<WebPages>
  /** Text on the desktop's clipboard, "" when it holds none; undefined when the device can't reach it. */
  readClipboard(): Promise<string | undefined>
  /** False when the device can't reach the desktop's clipboard. */
  writeClipboard(text: string): Promise<boolean>
  /** Opens http, https and mailto addresses outside the player; false for anything else or when nothing opened. */
  openExternal(address: string): Promise<boolean>
  /** Forgets all artwork kept on disk. */
  emptyArtwork(): Promise<void>
}

export interface DeviceProfile {
  /** Stays the same as long as the data folder. */
  id: string
  isTvDevice: boolean
  manufacturer: string
  /** Language and country of the device, as in "es-ES". */
  locale: string
  /** The same when somebody has set it for the player; it goes before what a browser prefers. */
  chosenLocale?: string
}

export interface ParentalPinApi {
  exists(): Promise<boolean>
  /** Without a stored PIN none matches. */
  matches(pin: string): Promise<boolean>
  set(pin: string): Promise<void>
  remove(): Promise<void>
}

/** What tells the owner of the device from others. Screens ask it through `authenticateWithBiometrics`. */
export interface DeviceLockApi {
  isEnrolled(): Promise<boolean>
  /** For a while after several wrong codes nothing opens it. */
  isLockedOut(): Promise<boolean>
  opensWith(code: string): Promise<boolean>
}

export interface WebPages {
  /** Holds "/vincular" for phones and "/tv" for televisions; absent where a phone can't reach any. */
  linking?: string
  /** Where people make their own key for the model. */
  keys: string
  vpn?: string
  /** An e-mail address. */
  support?: string
  /** Plays the video whose key follows the address. */
  trailer: string
  /** Of the metadata service: its public page of a title is "movie/603" or "tv/1399" there. */
  titles: string
}

export interface PreferencesApi {
  all(): Promise<Record<string, PreferenceValue>>
  set(key: string, value: PreferenceValue): Promise<void>
  remove(key: string): Promise<void>
  /** Tells of changes made elsewhere than by this window. */
  subscribe(listener: (change: PreferenceChange) => void): Promise<Disposable>
}

export interface PreferenceChange {
  key: string
  value?: PreferenceValue
}
