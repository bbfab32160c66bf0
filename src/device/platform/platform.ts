import { join } from 'node:path'
import { RpcTarget } from 'capnweb'
import { AccountStore, takeAccountsFrom } from './accounts'
import type { DeviceProfile, PlatformApi } from './api'
import { Artwork } from './artwork'
import { ArtworkFiles } from './artworkFiles'
import { readClipboard, writeClipboard } from './clipboard'
import { DeviceLock } from './deviceLock'
import { deviceProfile } from './deviceProfile'
import type { Directories } from './directories'
import { openExternal } from './openExternal'
import { ParentalPin } from './parentalPin'
import { PictureProcess } from './pictureProcess'
import { type StoredPreferences, WindowPreferences } from './preferences'
import type { SecretStore } from './secrets'

const day = 24 * 60 * 60_000

/** What the machine offers to the player's services. The whole process shares one instance. */
export class Platform {
  readonly profile: DeviceProfile
  readonly accounts: AccountStore
  readonly artwork: Artwork
  readonly parentalPin: ParentalPin
  readonly deviceLock = new DeviceLock(process.env.TELVANE_DEVICE_CODE)

  constructor(
    options: { kind: string; manufacturer: string },
    readonly directories: Directories,
    readonly preferences: StoredPreferences,
    readonly secrets: SecretStore,
  ) {
    this.profile = deviceProfile(options, preferences)
    this.accounts = new AccountStore(secrets)
    takeAccountsFrom(this.accounts)
    this.parentalPin = new ParentalPin(secrets)
    const { temporary } = directories
    this.artwork = new Artwork(
      this.profile.isTvDevice
        ? new ArtworkFiles(join(temporary, 'tvImageCache'), { files: 80, staleAfterMs: 3 * day })
        : new ArtworkFiles(join(temporary, 'imageCache'), { files: 1000, staleAfterMs: 30 * day }),
      new PictureProcess(),
    )
  }
}

/** What a window may request from the platform. */
export class WindowPlatform extends RpcTarget implements PlatformApi {
  #platform: Platform
  #preferences: WindowPreferences
  readonly #cloudPages: string | undefined

  constructor(platform: Platform, cloudPages?: string) {
    super()
    this.#platform = platform
    this.#cloudPages = cloudPages
    this.#preferences = new WindowPreferences(platform.preferences)
  }

  get preferences() {
    return this.#preferences
  }

  get parentalPin() {
    return this.#platform.parentalPin
  }

  get deviceLock() {
    return this.#platform.deviceLock
  }

  async profile() {
    return this.#platform.profile
  }

  async webPages() {
    const {
      TELVANE_LINK_PAGE,
      TELVANE_KEY_PAGE,
      TELVANE_VPN_PAGE,
      TELVANE_SUPPORT_MAIL,
      TELVANE_TRAILER_PAGE,
      TELVANE_TMDB_PAGE,
    } = process.env
    return {
      linking: (TELVANE_LINK_PAGE || this.#cloudPages)?.replace(/\/+$/, ''),
      keys: TELVANE_KEY_PAGE || 'https://aistudio.google.com/apikey',
      vpn: TELVANE_VPN_PAGE || undefined,
      support: TELVANE_SUPPORT_MAIL || undefined,
      trailer: TELVANE_TRAILER_PAGE || 'https://www.youtube-nocookie.com/embed/',
      titles: TELVANE_TMDB_PAGE || 'https://www.themoviedb.org/',
    }
  }

  readClipboard() {
    return readClipboard()
  }

  writeClipboard(text: string) {
    return writeClipboard(String(text))
  }

  openExternal(address: string) {
    return openExternal(String(address))
  }

  emptyArtwork() {
    return this.#platform.artwork.empty()
  }
}
