/** What only playing tells about addresses, and each player would otherwise learn anew. */
export class KnownStreams {
  readonly #lists = new Set<string>()
  readonly #soundless = new Set<string>()

  /**
   * It gave a list of segments in place of an endless stream. Asking once too often may get an account blocked; but a
   * server treats all addresses with the same ending alike.
   */
  addList(url: string) {
    this.#lists.add(kindOf(url))
  }

  isList(url: string) {
    const kind = kindOf(url)
    return kind.endsWith('.m3u8') || this.#lists.has(kind)
  }

  /** Its own tables name no sound. Some kinds are only found by looking into the stream. */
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
