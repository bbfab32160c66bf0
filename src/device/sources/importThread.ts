import { RpcTarget } from 'capnweb'
import type { Account } from '../../core/addresses/accounts'
import { CatalogWriter } from '../data/catalogWriter'
import type { StoreOptions } from '../data/connection'
import type { ItemKeeper } from '../data/FollowedItems'
import { type Accounts, takeAccountsFrom } from '../platform/accounts'
import { keep, serveThread } from '../platform/remote'
import type { AccountImport, PlaylistImport } from './api'
import { keepFormats } from './keepFormats'
import { M3uImport, type PlaylistSource } from './M3uImport'
import { type AccountSource, type ImportTools, XtreamImport } from './XtreamImport'

/** What an import needs from the process that starts it. */
export interface ImportParts {
  store: StoreOptions
  accounts: Accounts
  downloads?: ItemKeeper
}

/** A thread for one import. It ends with the import, which frees all the memory that a large list took. */
export class ImportThread extends RpcTarget {
  #import?: Disposable

  openPlaylist(source: PlaylistSource, { store, accounts, downloads }: ImportParts): PlaylistImport {
    const kept = keepAccounts(accounts)
    const saveAccount = (account: Account) => kept.write(source.providerId, account)
    return this.#keep(new M3uImport(source, toolsOf(store, keep(downloads)), saveAccount))
  }

  openAccount(source: AccountSource, { store, accounts, downloads }: ImportParts): AccountImport {
    const kept = keepAccounts(accounts)
    return this.#keep(
      new XtreamImport(source, toolsOf(store, keep(downloads)), keepFormats(kept, source.providerId)),
    )
  }

  /** Ends the import, because another one is about to start. */
  end() {
    this.#import?.[Symbol.dispose]()
  }

  #keep<Import extends Disposable>(opened: Import): Import {
    this.#import = opened
    return opened
  }
}

function keepAccounts(accounts: Accounts): Accounts {
  const kept = keep(accounts)
  takeAccountsFrom(kept)
  return kept
}

/** Opens the database for an import. `onEnd` closes it and ends the thread. */
function toolsOf(store: StoreOptions, downloads?: ItemKeeper): ImportTools {
  const writer = new CatalogWriter(store, downloads)
  const onEnd = () => void writer.close().finally(() => process.exit())
  return { writer, onEnd }
}

await serveThread(new ImportThread())
