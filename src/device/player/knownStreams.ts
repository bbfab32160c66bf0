/** Remembers what only playing an address can reveal. Shared by all players. */
export class KnownStreams {
  readonly #lists = new Set<string>()
  readonly #probed = new Set<string>()

  /**
   * Records that an address returned a segment playlist instead of an endless stream. Applies to all addresses with the
   * same server and file extension, because the server treats them alike, and finding out again takes extra requests,
   * which may get an account blocked.
   */
  addList(url: string) {
    this.#lists.add(kindOf(url))
  }

  isList(url: string) {
    const kind = kindOf(url)
    return kind.endsWith('.m3u8') || this.#lists.has(kind)
  }

  /** Records that a channel must be probed whenever it opens. */
  addProbed(url: string) {
    this.#probed.add(url)
  }

  isProbed(url: string) {
    return this.#probed.has(url)
  }
}

/** Server and file extension: "http://host:8080 .ts". */
function kindOf(url: string) {
  const [, server, ending = ''] = /^([^/]*\/\/[^/?#]*)[^?#]*?(\.\w+)?(?:[?#].*)?$/.exec(url) ?? []
  return `${server} ${ending.toLowerCase()}`
}
