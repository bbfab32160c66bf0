import { makeAutoObservable, observableRef } from 'mobx'
import { responsibleUseVersion } from '../../../core/account/responsibleUse'
import { type IptvProvider, listNameOf, newProvider } from '../../../core/catalog'
import { emptyFields, fieldsOf, isSourceComplete, type ProviderFields, storedFields } from './providerFields'

const hasAccepted = ({ legalAcceptedVersion }: IptvProvider) =>
  (legalAcceptedVersion ?? 0) >= responsibleUseVersion

/** The form for a new list, or for one that is being edited. */
export class ProviderForm {
  fields: ProviderFields
  readonly editing: IptvProvider | undefined
  /** Whether the commitment about external sources is accepted. It can't be withdrawn here. */
  legalAccepted: boolean

  private constructor(fields: ProviderFields, legalAccepted: boolean, editing?: IptvProvider) {
    this.fields = fields
    this.legalAccepted = legalAccepted
    this.editing = editing
    makeAutoObservable(this, { fields: observableRef, editing: false }, { autoBind: true })
  }

  static forNewList(isM3u: boolean, legalAccepted: boolean) {
    return new ProviderForm({ ...emptyFields, isM3u }, legalAccepted)
  }

  static forStoredList(provider: IptvProvider) {
    return new ProviderForm(fieldsOf(provider), hasAccepted(provider), provider)
  }

  change(fields: Partial<ProviderFields>) {
    this.fields = { ...this.fields, ...fields }
  }

  accept() {
    this.legalAccepted = true
  }

  get isComplete(): boolean {
    return isSourceComplete(this.fields)
  }

  /** What the list will be called if no name is entered. */
  get nameWithout(): string {
    const { isM3u, m3uUrl, server } = this.fields
    return listNameOf({ name: '', isM3u, m3uUrl, xtreamBaseUrl: server })
  }

  /** Why the list can't be stored yet. */
  get problem(): string | undefined {
    if (!isSourceComplete(this.fields)) {
      return this.fields.isM3u
        ? 'Introduce una URL M3U válida.'
        : 'Completa servidor, usuario y contraseña de Xtream para continuar.'
    }
    return this.legalAccepted
      ? undefined
      : 'Acepta el compromiso para desbloquear la gestión de fuentes externas.'
  }

  newRecord(now: number): IptvProvider {
    const acceptance = { legalAcceptedAt: now, legalAcceptedVersion: responsibleUseVersion }
    return newProvider({ ...storedFields(this.fields), ...acceptance, isActive: true }, now)
  }

  /** The fields to update in the stored record of the edited list. */
  changes(now: number): Partial<IptvProvider> {
    const acceptedNow = this.editing && !hasAccepted(this.editing) && !this.editing.legalAcceptedAt
    return {
      ...storedFields(this.fields),
      showAdultContent: true,
      showArabicContent: true,
      ...(acceptedNow && { legalAcceptedAt: now, legalAcceptedVersion: responsibleUseVersion }),
    }
  }
}
