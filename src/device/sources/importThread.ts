import { RpcTarget } from 'capnweb'
import type { Account } from '../../core/addresses/accounts'
import { CatalogWriter } from '../data/catalogWriter'
import type { StoreOptions } from '../data/connection'
import { type Accounts, takeAccountsFrom } from '../platform/accounts'
import { serveThread } from '../platform/remote'
import type { AccountImport, PlaylistImport } from './api'
import { keepFormats } from './keepFormats'
import { M3uImport, type PlaylistSource } from './M3uImport'
import { type AccountSource, type ImportTools, XtreamImport } from './XtreamImport'

/** A thread for one import. It ends with it, and gives back all the memory that a large list took. */
export class ImportThread extends RpcTarget {
  #import?: Disposable

  openPlaylist(source: PlaylistSource, store: StoreOptions, accounts: Accounts): PlaylistImport {
    const kept = keepAccounts(accounts)
    const saveAccount = (account: Account) => kept.write(source.providerId, account)
    return this.#keep(new M3uImport(source, toolsOf(store), saveAccount))
  }

  openAccount(source: AccountSource, store: StoreOptions, accounts: Accounts): AccountImport {
    const kept = keepAccounts(accounts)
    return this.#keep(new XtreamImport(source, toolsOf(store), keepFormats(kept, source.providerId)))
  }

  /** For an import that nobody holds any more, or that has to make way. */
  end() {
    this.#import?.[Symbol.dispose]()
  }

  #keep<Import extends Disposable>(opened: Import): Import {
    this.#import = opened
    return opened
  }
}

function keepAccounts(accounts: Accounts): Accounts {
  // Arguments are only lent for the length of the call.
  const kept = (accounts as Accounts & { dup?: () => Accounts }).dup?.() ?? accounts
  takeAccountsFrom(kept)
  return kept
}

function toolsOf(store: StoreOptions): ImportTools {
  const writer = new CatalogWriter(store)
  const onEnd = () => void writer.close().finally(() => process.exit())
  return { writer, onEnd }
}

await serveThread(new ImportThread())
