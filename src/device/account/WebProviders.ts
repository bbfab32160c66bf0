import { isCloudError } from '../../core/account/cloudError'
import type { CloudDocument, DocumentWrite, Fields } from '../../core/account/documents'
import { type IptvProvider, newProvider } from '../../core/catalog'
import { log } from '../../core/log'
import { listPreference, type Preferences } from '../../core/preferences'
import { Turns } from '../../core/turns'
import type { ProviderData } from '../data/api'
import { withoutAccount } from '../data/providerAccounts'
import type { WebCreatedProviders } from './api'
import type { Cloud } from './cloud'

export interface WebProvidersOptions {
  cloud: Cloud
  preferences: Preferences
  /** Throws while the database isn't open. */
  providers(): Pick<ProviderData, 'saveProvider' | 'getProviderById'>
}

/**
 * Imports lists that the user created on the linking web page: the cloud documents whose `localId` is null. Stores each
 * list on this device, records that it has been imported, then replaces its document with one under the list's new id.
 * Thanks to the record, no list is imported twice if replacing the document fails.
 */
export class WebProviders implements WebCreatedProviders {
  readonly #options: WebProvidersOptions
  readonly #turns = new Turns(1)

  constructor(options: WebProvidersOptions) {
    this.#options = options
  }

  importWebCreatedProviders() {
    return this.#turns.run(async () => {
      const uid = this.#options.cloud.currentUser?.uid
      if (!uid) return 0
      let imported = 0
      for (const document of await this.#fetchWebCreated(uid)) {
        try {
          if (await this.#import(uid, document)) imported++
        } catch (error) {
          log.warn(`⚠️ Error importWebCreated: ${document.id}: ${error}`)
        }
      }
      return imported
    })
  }

  async #fetchWebCreated(uid: string): Promise<CloudDocument[]> {
    try {
      return await this.#options.cloud.documents.findWithNull(`users/${uid}/providers`, 'localId')
    } catch (error) {
      log.warn(`⚠️ Error fetchWebCreated: ${error}`)
      if (isCloudError(error) && error.code === 'unavailable') throw error
      return []
    }
  }

  /**
   * Returns true if the list is new on this device; false if an earlier run had stored it but not yet moved its cloud
   * document.
   */
  async #import(uid: string, { id, fields }: CloudDocument): Promise<boolean> {
    const providers = this.#options.providers()
    const stored = this.#imported(uid).get(id)
    const provider = stored
      ? await providers.getProviderById(stored)
      : await providers.saveProvider(providerFromCloudMap(fields))
    if (!stored) {
      await this.#note(uid, id, provider!.id)
      log.debug(`✅ Proveedor importado desde web: ${provider!.name}`)
    }
    await this.#migrate(uid, id, provider)
    return !stored
  }

  /** Moves the document to the list's id, or only deletes it if the list has since been deleted on the device. */
  async #migrate(uid: string, webId: string, provider: IptvProvider | null) {
    const folder = `users/${uid}/providers`
    const writes: DocumentWrite[] = [{ path: `${folder}/${webId}`, delete: true }]
    if (provider) writes.push({ path: `${folder}/${provider.id}`, set: providerToCloudMap(provider) })
    try {
      await this.#options.cloud.documents.write(writes)
      await this.#note(uid, webId, undefined)
      log.debug(`☁️ Doc web migrado: ${webId} → ${provider?.id}`)
    } catch (error) {
      log.warn(`⚠️ Error migrateWebDoc: ${error}`)
    }
  }

  /** The ids of web documents whose lists are already stored here, with the ids of those lists. */
  #imported(uid: string): Map<string, number> {
    const notes = listPreference(this.#options.preferences, importedKey(uid)) ?? []
    return new Map(notes.map(note => note.split(' ')).map(([providerId, id]) => [id!, Number(providerId)]))
  }

  #note(uid: string, webId: string, providerId: number | undefined) {
    const imported = this.#imported(uid)
    if (providerId) imported.set(webId, providerId)
    else imported.delete(webId)
    const notes = [...imported].map(([id, provider]) => `${provider} ${id}`)
    return this.#options.preferences.set(importedKey(uid), notes)
  }
}

const importedKey = (uid: string) => `telvane.web_providers_imported.${uid}`

/** Creates a list from a web document. Throws if a field has the wrong type. */
function providerFromCloudMap(fields: Fields): IptvProvider {
  const text = (name: string) => {
    const value = fields[name] ?? null
    if (value !== null && typeof value !== 'string') throw new TypeError(`"${name}" is not a string`)
    return value
  }
  const isActive = fields.isActive ?? false
  if (typeof isActive !== 'boolean') throw new TypeError('"isActive" is not a boolean')
  return newProvider({
    isM3u: text('type') === 'm3u',
    name: text('name') ?? 'Lista importada',
    m3uUrl: text('m3uUrl'),
    xtreamBaseUrl: text('xtreamBaseUrl'),
    xtreamUser: text('xtreamUser'),
    xtreamPassword: text('xtreamPassword'),
    isActive,
  })
}

/** The cloud document for a list: without its password, even if that was part of an address. */
function providerToCloudMap(provider: IptvProvider): Fields {
  const { stored } = withoutAccount(provider)
  const { id, name, isM3u, m3uUrl, xtreamBaseUrl, xtreamUser, isActive, channelCount } = stored
  return {
    localId: id,
    name,
    type: isM3u ? 'm3u' : 'xtream',
    ...(m3uUrl && { m3uUrl }),
    ...(xtreamBaseUrl && { xtreamBaseUrl }),
    ...(xtreamUser && { xtreamUser }),
    isActive,
    channelCount,
    createdAt: new Date(stored.createdAt),
    lastUpdated: new Date(stored.lastUpdated),
  }
}
