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

/** All but `isActive`, which changes for two providers at once. */
type Column = Exclude<keyof StoredProvider, 'id' | 'isActive'>
type Flag = {
  [Field in keyof StoredProvider]: StoredProvider[Field] extends boolean ? Field : never
}[keyof StoredProvider]

/** A field that is missing here would never be stored: the types notice. */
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

/** The records of the lists. Passwords are joined to them from the secure store and never reach the database. */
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

  /** The one way to a record with its account: for an import, and for who edits it. */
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
      if (!this.#update(stored, columns)) throw new Error(`There is no provider ${provider.id} any more.`)
      return { saved, account }
    })
    await saveAccount(saved, account, this.#accounts)
    log(`✅ Proveedor guardado: ${provider.name}`)
    return (await this.byId(saved.id)) ?? saved
  }

  async update(id: number, changes: ProviderChanges): Promise<IptvProvider | null> {
    const known = await this.byId(id)
    if (!known) return null
    const changed = await withOwnAccount(
      completed({ ...known, ...changes, id, isActive: known.isActive }),
      this.#accounts,
    )
    // What is stored came from elsewhere: it is to be renewed, however recent it is.
    const hasNewSource = accountFields.some(field => changed[field] !== known[field])
    if (hasNewSource) changed.lastSyncAt = null
    const { stored, account } = withoutAccount(changed)
    const given = columns.filter(column => column in changes || (hasNewSource && column === 'lastSyncAt'))
    if (given.length && !(await this.#connection.writeTxn(() => this.#update(stored, given)))) return null
    if (accountFields.some(field => field in changes)) await saveAccount(changed, account, this.#accounts)
    return changed
  }

  async setActive(id: number) {
    await this.#connection.writeTxn(() => this.#activate(id))
  }

  /** The active provider, or the best one after making it active. One that never brought anything stays inactive. */
  async healActive(): Promise<IptvProvider | null> {
    const active = await this.active()
    if (active) return active
    const best = this.#best()
    if (!best) return null
    const hasContent = best.channelCount > 0 || countStreamsByType(this.#connection, best.id).live > 0
    if (hasContent) {
      await this.setActive(best.id)
      log(`healed active provider: ${best.name} (id=${best.id})`)
    }
    return withPlaceholders({ ...best, isActive: hasContent }, this.#accounts)
  }

  /**
   * Lists whose first import was cut off before it brought anything, where there is another one to watch. Without it
   * they stay: the next start imports what was typed already.
   */
  needless(): number[] {
    const hasContent = ({ id }: StoredProvider) => currentEditions(this.#connection, id).length > 0
    const all = this.#stored('')
    if (!all.some(hasContent)) return []
    return all.filter(list => list.lastSyncStatus === 'new' && !hasContent(list)).map(({ id }) => id)
  }

  /** Removes the provider and all that belongs to it from every list at once; the rows of its items follow later. */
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

  /** The newest one that was imported, else the newest. */
  #best(): StoredProvider | undefined {
    const all = this.#stored(newestFirst)
    return all.find(provider => provider.lastSyncStatus === 'ok' && provider.channelCount > 0) ?? all[0]
  }

  #activate(id: number) {
    this.#connection.run('UPDATE IptvProvider SET isActive = (id = ?)', id)
  }

  /**
   * Without any address yet: what stands in the place of its account is only known once there is an id. That is one
   * which no list had before, not even in a store that was set aside: its accounts are still there.
   */
  #insert(provider: IptvProvider, lastAccount: number): number {
    const empty = { ...provider, m3uUrl: null, xtreamBaseUrl: null }
    const newId = `(SELECT max(?, coalesce(max(seq), 0)) + 1 FROM sqlite_sequence WHERE name = 'IptvProvider')`
    const sql = `INSERT INTO IptvProvider (id, isActive, ${columns.join(', ')})
      VALUES (${newId}, 0${', ?'.repeat(columns.length)})`
    const id = Number(this.#connection.run(sql, lastAccount, ...valuesOf(empty, columns)).lastInsertRowid)
    // Who has a list goes on watching it until there is something to see in the new one: its import switches.
    if (provider.isActive && !this.#stored('WHERE isActive = 1').length) this.#activate(id)
    return id
  }

  #update(stored: StoredProvider, given: readonly Column[]): boolean {
    const sql = `UPDATE IptvProvider SET ${given.map(column => `${column} = ?`).join(', ')} WHERE id = ?`
    return this.#connection.run(sql, ...valuesOf(stored, given), stored.id).changes === 1
  }
}

/** What a user may leave out. */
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
