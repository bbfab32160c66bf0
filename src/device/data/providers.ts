import { fullAddress } from '../../core/addresses/typedAddress'
import { hasUsableSource, type ImportedKind, type IptvProvider, listNameOf } from '../../core/catalog'
import type { Accounts } from '../platform/accounts'
import type { ProviderChanges } from './api'
import type { Connection } from './connection'
import { currentEditions } from './editions'
import { log } from './log'
import {
  type StoredProvider,
  saveAccount,
  withAccount,
  withOwnAccount,
  withoutAccount,
  withPlaceholders,
} from './providerAccounts'
import { isDatabaseFullError, isStoragePressureError } from './storeErrors'
import { countStreamsByType } from './streams'

/**
 * The columns saved with a provider's record. `isActive` isn't one of them: activating one provider deactivates
 * another.
 */
type Column = Exclude<keyof StoredProvider, 'id' | 'isActive'>
type Flag = {
  [Field in keyof StoredProvider]: StoredProvider[Field] extends boolean ? Field : never
}[keyof StoredProvider]

/** The type requires every column here, because a missing one would never be stored. */
const columnKinds: { [Name in Column]: Name extends Flag ? 'flag' : 'value' } = {
  name: 'value',
  isM3u: 'flag',
  m3uUrl: 'value',
  xtreamBaseUrl: 'value',
  xtreamUser: 'value',
  channelCount: 'value',
  createdAt: 'value',
  lastUpdated: 'value',
  lastSyncAt: 'value',
  lastSyncStatus: 'value',
  lastSyncMessage: 'value',
  failedKinds: 'value',
  legalAcceptedAt: 'value',
  legalAcceptedVersion: 'value',
  excludeArabic: 'flag',
  showAdultContent: 'flag',
  showArabicContent: 'flag',
  customColor: 'value',
  iconName: 'value',
}
const columns = Object.keys(columnKinds) as Column[]
const flags = ['isActive', ...columns.filter(column => columnKinds[column] === 'flag')] as Flag[]

const accountFields = ['isM3u', 'm3uUrl', 'xtreamBaseUrl', 'xtreamUser', 'xtreamPassword'] as const

type ProviderRow = Omit<StoredProvider, Flag | 'failedKinds'> & Record<Flag, number> & { failedKinds: string }

function storedProviders(connection: Connection, rest: string, ...values: unknown[]): StoredProvider[] {
  return connection.all<ProviderRow>(`SELECT * FROM IptvProvider ${rest}`, ...values).map(row => {
    const flagValues = Object.fromEntries(flags.map(flag => [flag, row[flag] === 1])) as Record<Flag, boolean>
    const failedKinds = row.failedKinds.split(',').filter(Boolean) as ImportedKind[]
    return { ...row, ...flagValues, failedKinds }
  })
}

const newestFirst = 'ORDER BY createdAt DESC, id DESC'

/** The records of the lists. Passwords are added from the secure store and never reach the database. */
export class Providers {
  readonly #connection: Connection
  readonly #accounts: Accounts

  constructor(connection: Connection, accounts: Accounts) {
    this.#connection = connection
    this.#accounts = accounts
  }

  all(): Promise<IptvProvider[]> {
    return Promise.all(this.#stored(newestFirst).map(stored => withPlaceholders(stored, this.#accounts)))
  }

  /** The provider with its password, for importing and editing. */
  async byId(id: number): Promise<IptvProvider | null> {
    const [stored] = this.#stored('WHERE id = ?', id)
    return stored ? withAccount(stored, this.#accounts) : null
  }

  async active(): Promise<IptvProvider | null> {
    const [stored] = this.#stored('WHERE isActive = 1 ORDER BY id LIMIT 1')
    return stored ? withPlaceholders(stored, this.#accounts) : null
  }

  async hasUsable(): Promise<boolean> {
    return (await this.all()).some(hasUsableSource)
  }

  async save(given: IptvProvider): Promise<IptvProvider> {
    const provider = await withOwnAccount(completed(given), this.#accounts)
    const lastAccount = await this.#accounts.lastProviderId()
    const { saved, account } = await this.#connection.writeTxn(() => {
      const saved = { ...provider, id: provider.id > 0 ? provider.id : this.#insert(provider, lastAccount) }
      const { stored, account } = withoutAccount(saved)
      if (!this.#update(stored, columns)) throw new Error(`The provider ${provider.id} no longer exists.`)
      return { saved, account }
    })
    await saveAccount(saved, account, this.#accounts)
    log(`✅ Proveedor guardado: ${provider.name}`)
    return (await this.byId(saved.id)) ?? saved
  }

  /**
   * Returns the record with the list's password if the changes contain any of the `accountFields`, otherwise with
   * placeholders.
   */
  async update(id: number, changes: ProviderChanges): Promise<IptvProvider | null> {
    const known = await this.byId(id)
    if (!known) return null
    const changed = await withOwnAccount(
      completed({ ...known, ...changes, id, isActive: known.isActive }),
      this.#accounts,
    )
    // If the list's source changes, the list must be imported again, however recent its items are.
    const hasNewSource = accountFields.some(field => changed[field] !== known[field])
    if (hasNewSource) changed.lastSyncAt = null
    const { stored, account } = withoutAccount(changed)
    const given = columns.filter(column => column in changes || (hasNewSource && column === 'lastSyncAt'))
    if (given.length && !(await this.#connection.writeTxn(() => this.#update(stored, given)))) return null
    if (!accountFields.some(field => field in changes)) return withPlaceholders(stored, this.#accounts)
    await saveAccount(changed, account, this.#accounts)
    return changed
  }

  async setActive(id: number) {
    await this.#connection.writeTxn(() => this.#activate(id))
  }

  /** The active provider. If there is none, returns the one chosen by `#best`, and activates it if it has any items. */
  async healActive(): Promise<IptvProvider | null> {
    const active = await this.active()
    if (active) return active
    const best = this.#best()
    if (!best) return null
    const hasContent = best.channelCount > 0 || countStreamsByType(this.#connection, best.id).live > 0
    if (hasContent) {
      await this.setActive(best.id)
      log(`no provider was active, activated ${best.name} (id=${best.id})`)
    }
    return withPlaceholders({ ...best, isActive: hasContent }, this.#accounts)
  }

  /**
   * Returns the lists that can be removed: those still empty because their first import was interrupted, if another
   * list has items. Otherwise they stay, and the next start imports them, so that the user needn't type them again.
   */
  needless(): number[] {
    const hasContent = ({ id }: StoredProvider) => currentEditions(this.#connection, id).length > 0
    const all = this.#stored('')
    if (!all.some(hasContent)) return []
    return all.filter(list => list.lastSyncStatus === 'new' && !hasContent(list)).map(({ id }) => id)
  }

  /** Removes the provider and everything that belongs to it immediately; the rows of its items are deleted later. */
  async remove(id: number) {
    try {
      await this.#connection.writePatiently(() => this.#removeRecords(id))
    } catch (error) {
      if (isDatabaseFullError(error))
        throw new Error('El disco está lleno. Libera espacio y vuelve a intentarlo.', { cause: error })
      if (!isStoragePressureError(error)) throw error
      const { live, movie, series } = countStreamsByType(this.#connection, id)
      const left = `No se pudieron borrar ${live + movie + series} canales (BD al límite).`
      throw new Error(`${left} Reinicia la app y vuelve a intentarlo.`, { cause: error })
    }
    await this.#accounts.remove(id)
  }

  #removeRecords(id: number) {
    const wasActive = this.#stored('WHERE id = ? AND isActive = 1', id).length > 0
    for (const table of ['CategoryItem', 'WatchHistory', 'MissingFavorite', 'FavoriteMoves']) {
      this.#connection.run(`DELETE FROM ${table} WHERE providerId = ?`, id)
    }
    this.#connection.run(`UPDATE Edition SET state = 'retired' WHERE providerId = ?`, id)
    this.#connection.run('DELETE FROM IptvProvider WHERE id = ?', id)
    const next = wasActive ? this.#best() : undefined
    if (next) this.#activate(next.id)
  }

  #stored(rest: string, ...values: unknown[]) {
    return storedProviders(this.#connection, rest, ...values)
  }

  /** The newest successfully imported provider, or else the newest. */
  #best(): StoredProvider | undefined {
    const all = this.#stored(newestFirst)
    return all.find(provider => provider.lastSyncStatus === 'ok' && provider.channelCount > 0) ?? all[0]
  }

  #activate(id: number) {
    this.#connection.run('UPDATE IptvProvider SET isActive = (id = ?)', id)
  }

  /**
   * Inserts the provider without addresses, because the placeholders in them need its id. The id is higher than any
   * used in this store or by a stored account: the accounts of a store that was set aside still exist.
   */
  #insert(provider: IptvProvider, lastAccount: number): number {
    const empty = { ...provider, m3uUrl: null, xtreamBaseUrl: null }
    const newId = `(SELECT max(?, coalesce(max(seq), 0)) + 1 FROM sqlite_sequence WHERE name = 'IptvProvider')`
    const sql = `INSERT INTO IptvProvider (id, isActive, ${columns.join(', ')})
      VALUES (${newId}, 0${', ?'.repeat(columns.length)})`
    const id = Number(this.#connection.run(sql, lastAccount, ...valuesOf(empty, columns)).lastInsertRowid)
    // Users keep watching their current list until the new one has items: then its import makes it active.
    if (provider.isActive && !this.#stored('WHERE isActive = 1').length) this.#activate(id)
    return id
  }

  #update(stored: StoredProvider, given: readonly Column[]): boolean {
    const sql = `UPDATE IptvProvider SET ${given.map(column => `${column} = ?`).join(', ')} WHERE id = ?`
    return this.#connection.run(sql, ...valuesOf(stored, given), stored.id).changes === 1
  }
}

/** Adds what a user may leave out: the list's name, and "http://" before a playlist's address. */
const completed = (given: IptvProvider): IptvProvider => ({
  ...given,
  name: listNameOf(given),
  m3uUrl: given.m3uUrl && fullAddress(given.m3uUrl),
})

function valuesOf(stored: StoredProvider, given: readonly Column[]): unknown[] {
  return given.map(column => {
    const value = stored[column]
    if (Array.isArray(value)) return value.join()
    return typeof value === 'boolean' ? Number(value) : value
  })
}
