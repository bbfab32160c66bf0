import { makeAutoObservable } from 'mobx'

/** What the rest of the page needs to know about imports, without depending on `ImportNotifier`. */
export class ImportFlags {
  /**
   * True during an import, and while a quick refresh on a TV requests films and series again. The media engine is
   * only started in the background while this is false.
   */
  isImportRunning = false
  /** Incremented after each successful import. The catalog screens of phones and tablets then return to all groups. */
  catalogRevision = 0

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  begin() {
    this.isImportRunning = true
  }

  end() {
    this.isImportRunning = false
  }

  catalogChanged() {
    this.catalogRevision += 1
  }
}

/** The page's instance; tests create their own. */
export const importFlags = new ImportFlags()
