/**
 * Which addresses give a list of segments in place of an endless stream. Only the answer tells, and asking once too
 * often may get an account blocked; but a server treats all addresses with the same ending alike.
 */
export class SegmentLists {
  readonly #known = new Set<string>()

  add(url: string) {
    this.#known.add(kindOf(url))
  }

  has(url: string) {
    const kind = kindOf(url)
    return kind.endsWith('.m3u8') || this.#known.has(kind)
  }
}

/** Server and ending: "http://host:8080 .ts". */
function kindOf(url: string) {
  const [, server, ending = ''] = /^([^/]*\/\/[^/?#]*)[^?#]*?(\.\w+)?(?:[?#].*)?$/.exec(url) ?? []
  return `${server} ${ending.toLowerCase()}`
}
