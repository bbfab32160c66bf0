import { type Account, AccountHider, accountInAddress } from '../../core/addresses/accounts'
import { newStreamItem, type StreamItem, setAdditionalInfo } from '../../core/catalogue'
import { isAdultByText } from '../../core/titles/adult'
import { titleTagsOf } from '../../core/titles/tags'
import type { ImportedKind } from './api'
import { remembered } from './remembered'

// Only whole words count: "Cinema" and "MOVIESHOW" are channel groups.
const wordIn = (words: string) => new RegExp(`(?:^|[\\s|\\-_:[\\]])(?:${words})(?:[\\s|\\-_:[\\]]|$)`, 'i')
const seriesGroup = wordIn('SERIES|EPISODES?|TV\\s?SHOWS?|TEMPORADAS?')
const movieGroup = wordIn('MOVIES?|PEL[IÍ]CULAS?|PELIS|CINE|VOD|FILMS?')

const attribute = (name: string) => new RegExp(`${name}="([^"]+)"`, 'i')
const attributes = {
  name: attribute('tvg-name'),
  group: attribute('group-title'),
  logo: attribute('tvg-logo'),
  guideId: attribute('tvg-id'),
  tvgDescription: attribute('tvg-description'),
  description: attribute('description'),
}

const titleAfterAttributes = /^#EXTINF:[^,"]*(?:"[^"]*"[^,"]*)*,(.*)$/

/** Reads an M3U list piece by piece, as it arrives. */
export class PlaylistParser {
  #items: StreamItem[] = []
  /** Whether anything of what has come looks like a list. */
  hasEntries = false
  readonly #providerId: number
  readonly #decoder = new TextDecoder()
  readonly #groupFacts = remembered(factsOfGroup)
  #hider?: AccountHider
  #account?: Account
  #unfinishedLine = ''
  #info = ''

  /** The account is the one that the list's own address tells, if it does. */
  constructor(providerId: number, account?: Account) {
    this.#providerId = providerId
    this.#hideAccount(account)
  }

  push(bytes: Uint8Array) {
    this.#read(this.#decoder.decode(bytes, { stream: true }))
  }

  /** After the last piece. */
  end() {
    this.#read(`${this.#decoder.decode()}\n`)
  }

  /** How many items wait to be taken. */
  get waiting(): number {
    return this.#items.length
  }

  take(): StreamItem[] {
    const items = this.#items
    this.#items = []
    return items
  }

  /** What the addresses of the list gave away, with all servers that were told it. The items hold placeholders. */
  get account(): Account | undefined {
    return this.#account && { ...this.#account, servers: [...this.#hider!.servers] }
  }

  #read(text: string) {
    const lines = (this.#unfinishedLine + text).split(/\r\n|\n|\r/)
    this.#unfinishedLine = lines.pop()!
    for (const line of lines) this.#readLine(line.trim())
  }

  #readLine(line: string) {
    if (line.startsWith('#EXTINF:')) {
      this.#info = line
      this.hasEntries = true
    } else if (line.startsWith('http')) {
      if (this.#info) this.#items.push(this.#itemOf(this.#info, line))
      this.#info = ''
    } else if (line && !line.startsWith('#')) this.#info = ''
  }

  #itemOf(info: string, address: string): StreamItem {
    const read = (pattern: RegExp) => pattern.exec(info)?.[1]?.trim()
    const name = read(attributes.name) ?? titleOf(info)
    const categoryName = read(attributes.group) ?? 'General'
    const description = read(attributes.tvgDescription) ?? read(attributes.description)
    const { type, isAdult } = this.#groupFacts(categoryName)
    const item = newStreamItem({
      name,
      categoryName,
      providerId: this.#providerId,
      type,
      url: this.#withoutAccount(address),
      logo: read(attributes.logo) ?? '',
      isAdultContent: isAdult || isAdultByText({ name, categoryName: '', description }),
      ...titleTagsOf(name, categoryName),
    })
    const guideId = read(attributes.guideId)
    setAdditionalInfo(item, { ...(guideId && { tvg_id: guideId }), ...(description && { description }) })
    return item
  }

  #withoutAccount(address: string): string {
    if (!this.#hider) this.#hideAccount(accountInAddress(address))
    return this.#hider?.hide(address) ?? address
  }

  #hideAccount(account: Account | undefined) {
    if (!account) return
    this.#account = account
    this.#hider = new AccountHider(this.#providerId, account)
  }
}

function titleOf(info: string): string {
  const title = titleAfterAttributes.exec(info)?.[1] ?? info.slice(info.lastIndexOf(',') + 1)
  return title.trim()
}

function factsOfGroup(categoryName: string): { type: ImportedKind; isAdult: boolean } {
  return {
    type: seriesGroup.test(categoryName) ? 'series' : movieGroup.test(categoryName) ? 'movie' : 'live',
    isAdult: isAdultByText({ name: '', categoryName }),
  }
}
