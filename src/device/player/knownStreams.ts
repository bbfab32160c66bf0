/** What can only be found out about addresses by playing them. Shared by all players. */
export class KnownStreams {
  readonly #lists = new Set<string>()
  readonly #soundless = new Set<string>()

  /**
   * The address returned a list of segments instead of an endless stream. This counts for all of the server's addresses
   * with the same ending, which it treats alike: one request too many may get an account blocked.
   */
  addList(url: string) {
    this.#lists.add(kindOf(url))
  }

  isList(url: string) {
    const kind = kindOf(url)
    return kind.endsWith('.m3u8') || this.#lists.has(kind)
  }

  /** The channel's own tables list no sound. Some formats are only found by probing the stream. */
  addSoundless(url: string) {
    this.#soundless.add(url)
  }

  isSoundless(url: string) {
    return this.#soundless.has(url)
  }
}

/** Server and ending: "http://host:8080 .ts". */
function kindOf(url: string) {
  const [, server, ending = ''] = /^([^/]*\/\/[^/?#]*)[^?#]*?(\.\w+)?(?:[?#].*)?$/.exec(url) ?? []
  return `${server} ${ending.toLowerCase()}`
}
