import { makeAutoObservable, runInAction } from 'mobx'
import type { IptvProvider } from '../../../core/catalog'
import { errorText, logImport } from '../../../core/importLog'
import type { DataApi } from '../../../device/api'
import type { CatalogState } from '../../data/CatalogState'
import type { ImportNotifier } from '../imports/ImportNotifier'
import { importProblemText } from '../imports/importProblemTexts'
import type { SetupGateState } from '../SetupGateState'
import { ProviderForm } from './ProviderForm'
import { pasteTarget } from './pasteTarget'
import type { ReceiveList } from './receiveList'

export interface PlaylistManagerServices {
  data: Pick<DataApi, 'getProviderById' | 'saveProvider' | 'updateProvider'>
  catalog: Pick<CatalogState, 'providers' | 'deleteProviderAndSync' | 'listsChanged' | 'preferences'>
  imports: Pick<
    ImportNotifier,
    'showList' | 'startImport' | 'importNewProvider' | 'isImporting' | 'resetImportState' | 'error'
  >
  setupGate: Pick<SetupGateState, 'completeFirstListSetup' | 'enterWithoutList'>
  readClipboard(): Promise<string>
  findReceiveList(): Promise<ReceiveList | undefined>
  screen: ManagerScreen
}

/** What the manager needs from its screen. */
export interface ManagerScreen {
  readonly tvLayout: boolean
  tell(text: string, options?: { error?: boolean; durationMs?: number }): void
  /** Resolves to true if the user agrees. So do `acceptNotice` and `confirmExploring`. */
  confirmDelete(name: string): Promise<boolean>
  acceptNotice(): Promise<boolean>
  confirmExploring(): Promise<boolean>
  /**
   * Moves the focus, but only on the TV: "form" stands for the form's name field, "receive" for the card for receiving
   * a list, "lists" for the button for entering an address, and a number for the stored list at that index.
   */
  focus(place: 'form' | 'receive' | 'lists' | number): void
  /** Takes the focus from a text field, which closes an on-screen keyboard. */
  leaveFields(): void
  /** Called once a list is active: closes the manager, if it was opened as a page. */
  close(): void
}

/** The user's lists and the form for one of them, without the screen that shows them. */
export class PlaylistManager {
  loading = true
  /** True while the form is shown instead of the lists. */
  formShown = false
  listExpanded = false
  form = ProviderForm.forNewList(true, false)
  autoPasteHidden = false
  /** Describes the current activity while the import has no message of its own. */
  busyText: string | undefined = undefined
  private receiveList: ReceiveList | undefined = undefined
  #lastAutoPasted = ''
  #isOnScreen = false
  #isFinished = false
  readonly #services: PlaylistManagerServices

  constructor(services: PlaylistManagerServices) {
    this.#services = services
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /**
   * Call this when the screen appears, and the returned function when it closes. Tasks that are still running then no
   * longer affect the screen.
   */
  show(): () => void {
    this.#isOnScreen = true
    void this.loadProviderList()
    return () => {
      this.#isOnScreen = false
    }
  }

  /** The user's lists, sorted by name. */
  get entries(): readonly IptvProvider[] {
    return [...this.#services.catalog.providers].sort((a, b) => a.name.localeCompare(b.name))
  }

  get busy(): boolean {
    return this.busyText !== undefined
  }

  get canSave(): boolean {
    return !this.busy && this.form.isComplete && this.form.legalAccepted
  }

  /** Whether a list can be sent from a phone, which is quicker than typing. */
  get canReceive(): boolean {
    return this.receiveList !== undefined
  }

  get isAutoPasteOffered(): boolean {
    const { catalog, screen } = this.#services
    return !screen.tvLayout && catalog.preferences.autoPasteProviderFieldsEnabled
  }

  setListExpanded(expanded: boolean) {
    if (expanded === this.listExpanded) return
    this.listExpanded = expanded
    if (expanded) this.#services.screen.focus(0)
  }

  leaveFields() {
    this.#services.screen.leaveFields()
  }

  hideAutoPaste() {
    this.autoPasteHidden = true
  }

  async loadProviderList() {
    const { catalog, screen, findReceiveList } = this.#services
    const [wereRead, receiveList] = await Promise.all([
      catalog.listsChanged(),
      findReceiveList().catch(() => undefined),
    ])
    if (!this.#isOnScreen) return
    if (!wereRead) screen.tell('No se pudieron cargar tus listas.', { error: true })
    runInAction(() => {
      this.receiveList = receiveList
      this.loading = false
      this.listExpanded = false
      this.formShown = this.entries.length === 0 && !screen.tvLayout
      if (this.formShown) this.form = ProviderForm.forNewList(this.form.fields.isM3u, false)
    })
    screen.focus(this.formShown ? 'form' : this.listsPlace)
  }

  /** Makes a stored list the active one, and closes the manager. */
  async connectProvider({ id }: IptvProvider) {
    const { data, imports } = this.#services
    await this.whileBusy('Conectando…', async () => {
      const provider = await data.getProviderById(id)
      if (!provider || !this.#isOnScreen) return
      const connected = await imports.showList(provider)
      if (!this.#isOnScreen) return
      if (connected) this.finishProviderSetup()
      else this.tellImportError()
    })
  }

  async confirmDeleteProvider({ id, name }: IptvProvider) {
    const { data, catalog, screen } = this.#services
    if (!(await screen.confirmDelete(name)) || !this.#isOnScreen) return
    try {
      const provider = await data.getProviderById(id)
      if (!provider) throw new Error('Lista no encontrada')
      await catalog.deleteProviderAndSync(provider)
    } catch (error) {
      if (this.#isOnScreen) screen.tell(`No se pudo eliminar la lista: ${errorText(error)}`, { error: true })
      return
    }
    if (this.#isOnScreen) await this.loadProviderList()
  }

  /** Lets the user into the app without a list, after asking. If the manager was opened as a page, it stays open. */
  async confirmExploreWithoutList() {
    const { screen, setupGate } = this.#services
    if ((await screen.confirmExploring()) && this.#isOnScreen) setupGate.enterWithoutList()
  }

  async openReceiveFromPhone() {
    if ((await this.receiveList?.()) && this.#isOnScreen) this.finishProviderSetup()
  }

  async openProviderForm(entry?: IptvProvider) {
    const form = entry ? await this.formFor(entry) : await this.formForNewList()
    if (!form || !this.#isOnScreen) return
    runInAction(() => {
      this.form = form
      this.formShown = true
    })
    this.#services.screen.focus('form')
    await this.autoPasteProviderFields()
  }

  closeProviderForm() {
    const { editing } = this.form
    const index = this.listExpanded ? this.entries.findIndex(({ id }) => id === editing?.id) : -1
    this.formShown = false
    this.#services.screen.focus(index < 0 ? this.listsPlace : index)
  }

  chooseKind(isM3u: boolean) {
    if (this.busy || isM3u === this.form.fields.isM3u) return
    this.form.change({ isM3u })
    void this.autoPasteProviderFields()
  }

  async saveProviderForm() {
    const { form } = this
    const { screen } = this.#services
    if (form.problem) return screen.tell(form.problem, { error: true })
    screen.leaveFields()
    if (form.editing) await this.saveEditedList(form, form.editing)
    else await this.addList(form)
  }

  /** Pastes what the user has just copied into the matching field, if that is still empty. */
  async autoPasteProviderFields() {
    const { readClipboard, screen } = this.#services
    const isWanted = () => this.#isOnScreen && this.formShown && !this.busy && this.isAutoPasteOffered
    if (!isWanted()) return
    const text = (await readClipboard()).trim()
    if (!isWanted() || !text || text === this.#lastAutoPasted) return
    const target = pasteTarget(text, this.form.fields)
    if (!target) return
    this.#lastAutoPasted = text
    this.form.change({ [target.field]: text })
    screen.leaveFields()
    screen.tell(`Pegado automático en ${target.name}`, { durationMs: 1200 })
  }

  /** The first place on the list page. */
  private get listsPlace() {
    return this.canReceive ? 'receive' : 'lists'
  }

  private async formForNewList() {
    const accepted = await this.#services.screen.acceptNotice()
    return accepted ? ProviderForm.forNewList(this.form.fields.isM3u, true) : undefined
  }

  private async formFor({ id }: IptvProvider) {
    const provider = await this.#services.data.getProviderById(id)
    return provider ? ProviderForm.forStoredList(provider) : undefined
  }

  private async addList(form: ProviderForm) {
    const { data, imports } = this.#services
    await this.whileBusy('Conectando al servidor…', async () => {
      const provider = await data.saveProvider(form.newRecord(Date.now()))
      if (!this.#isOnScreen) return
      const imported = await imports.importNewProvider(provider)
      if (!this.#isOnScreen) return
      if (imported) this.finishProviderSetup()
      else this.tellImportError()
    })
  }

  /**
   * Stores the changes to a list. Only the active list is imported again now; others follow when they are activated.
   */
  private async saveEditedList(form: ProviderForm, { id }: IptvProvider) {
    const { data, catalog, imports } = this.#services
    await this.whileBusy('Actualizando lista…', async () => {
      const provider = await data.updateProvider(id, form.changes(Date.now()))
      if (!provider) throw new Error('Lista no encontrada')
      await catalog.listsChanged()
      if (!this.#isOnScreen) return
      const done = !provider.isActive || (await imports.startImport(provider))
      if (!this.#isOnScreen) return
      if (!done) return this.tellImportError()
      runInAction(() => (this.formShown = false))
      await this.loadProviderList()
    })
  }

  /**
   * Closes the manager. The progress overlay stays visible until the manager has disappeared, so that the form below it
   * doesn't show again.
   */
  private finishProviderSetup() {
    this.#isFinished = true
    this.#services.setupGate.completeFirstListSetup()
    this.#services.screen.close()
  }

  private tellImportError() {
    const { imports, screen } = this.#services
    // Without an error, the import was stopped or its list deleted: nobody is waiting for the result.
    if (imports.error) screen.tell(imports.error, { error: true })
  }

  /** Runs one task at a time, so that a second tap on the button doesn't add a second list. */
  private async whileBusy(text: string, work: () => Promise<void>) {
    if (this.busy) return
    const { imports } = this.#services
    // Clears the last import's final message, which would otherwise seem to be about this task.
    if (!imports.isImporting) imports.resetImportState()
    this.busyText = text
    try {
      await work()
    } catch (error) {
      logImport(text, error)
      if (this.#isOnScreen) this.#services.screen.tell(importProblemText(error), { error: true })
    } finally {
      if (!this.#isFinished) runInAction(() => (this.busyText = undefined))
    }
  }
}
