/*
 * Moves a list or an AI key between devices by means of a short code. The receiving device calls
 * `receiveList` or `receiveAiKey`, which offer a code and supply a `keep` function for whatever
 * arrives. The other device claims that code and attaches its fields, which `TransferCodes` brings
 * to `keep`. What `keep` returns is reported to the window, so it must contain nothing secret.
 */
import { RpcTarget } from 'capnweb'
import { type Fields, serverTime } from '../../core/account/documents'
import { aiKeyTransfer, listTransfer, tvPageTransfer } from '../../core/account/transferCodes'
import { type IptvProvider, newProvider } from '../../core/catalog'
import type { Clock } from '../../core/clock'
import { isValidGeminiKeyFormat } from '../../core/search/geminiKey'
import type { ProviderData } from '../data/api'
import type { AiKeyStore } from '../search/AiKeyStore'
import type { CodeState, HandOversApi } from './api'
import type { Cloud } from './cloud'
import { TransferCodes } from './TransferCodes'

export interface HandOversOptions {
  cloud: Cloud
  aiKeys: Pick<AiKeyStore, 'getSavedGeminiKey' | 'saveUserGeminiKey' | 'setGeminiExpansionEnabled'>
  /** Throws while the database isn't open. */
  providers(): Pick<ProviderData, 'saveProvider' | 'getAllProviders'>
  isServiceShared?: boolean
  clock: Clock
}

/** Passes lists and AI keys from one device to another. Windows see neither the keys nor the passwords of lists. */
export class HandOvers extends RpcTarget implements HandOversApi {
  readonly #options: HandOversOptions
  readonly #codes: TransferCodes

  constructor(options: HandOversOptions) {
    super()
    this.#options = options
    this.#codes = new TransferCodes(options.cloud, options.clock)
  }

  async isServiceShared() {
    return this.#options.isServiceShared === true
  }

  async receiveList(listener: (state: CodeState<IptvProvider>) => void) {
    const keep = async (fields: Fields) => {
      // Asked for only when a list arrives, so a code can be shown while the database is still
      // closed. If it throws, the hand-over fails like a failed save.
      const providers = this.#options.providers()
      const { id } = await providers.saveProvider(listFrom(fields))
      // Returns the list as windows see it, without its password.
      return (await providers.getAllProviders()).find(provider => provider.id === id)!
    }
    return this.#codes.offer({ ...listTransfer, keep }, listener)
  }

  async receiveAiKey(listener: (state: CodeState<true>) => void) {
    const { aiKeys } = this.#options
    // Not an async function, so that undefined is returned at once for an unusable key, while a
    // promise means that storing has begun. The window learns only `true`, not the key.
    const keep = ({ apiKey }: Fields) => {
      if (typeof apiKey !== 'string' || !isValidGeminiKeyFormat(apiKey)) return undefined
      return (async () => {
        // Saved before the feature is turned on, so a failed save leaves the setting as it was.
        await aiKeys.saveUserGeminiKey(apiKey.trim())
        await aiKeys.setGeminiExpansionEnabled(true)
        return true as const
      })()
    }
    return this.#codes.offer({ ...aiKeyTransfer, keep }, listener)
  }

  confirmTv(code: string) {
    // Only a time is attached. It is the server's, as the clocks of devices may be wrong.
    return this.#codes.claim(tvPageTransfer, String(code), { linkedAt: serverTime })
  }

  async sendAiKey(code: string) {
    // Read before claiming, so that a device without a key doesn't use up the code.
    const apiKey = await this.#options.aiKeys.getSavedGeminiKey()
    if (!apiKey) return 'noKey'
    return this.#codes.claim(aiKeyTransfer, String(code), { apiKey, transferredAt: serverTime })
  }
}

/** Creates the list that another device has sent. Throws if a field has the wrong type. */
function listFrom(fields: Fields): IptvProvider {
  // Missing, null and blank fields all become null, and " eva " becomes "eva". A number such as 42
  // throws.
  const text = (name: string) => {
    const value = fields[name] ?? null
    if (value !== null && typeof value !== 'string') throw new TypeError(`"${name}" is not a string`)
    return value?.trim() || null
  }
  // An exact comparison: any other type, or none, gives an Xtream list.
  const isM3u = text('providerType') === 'm3u'
  const name = text('providerName') ?? 'Lista TV'
  if (isM3u) return newProvider({ isM3u, name, m3uUrl: text('m3uUrl') })
  return newProvider({
    isM3u,
    name,
    xtreamBaseUrl: text('baseUrl'),
    xtreamUser: text('username'),
    xtreamPassword: text('password'),
  })
}
