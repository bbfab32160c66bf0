import { type TextOfBytes, textOfBytes } from '../platform/textOfBytes'

const quote = 0x22
const comma = 0x2c
const colon = 0x3a
const openList = 0x5b
const backslash = 0x5c
const closeList = 0x5d
const openObject = 0x7b
const closeObject = 0x7d

const isLetter = (byte: number) => (byte | 0x20) >= 0x61 && (byte | 0x20) <= 0x7a
const isDigit = (byte: number) => byte >= 0x30 && byte <= 0x39
const mayFollowText = (byte: number) =>
  byte === comma || byte === colon || byte === closeObject || byte === closeList
/** True for the first byte of values other than objects, strings and positive numbers: `null`, `true`, `-1`, `[`. */
const beginsOtherValue = (byte: number) => '[-tfn'.includes(String.fromCharCode(byte))

/**
 * Matches the characters between the end of one object and the first name in the next, as in `},{"name` or
 * `},"12":{"name`, and also any beginning of them.
 */
const wayToNext = /^\}[}\]"]{0,9}(?:,?["\d:]{0,12}(?:\{"{0,2})?)?$/
const longestWay = 64

/**
 * Extracts the objects from a JSON list while its bytes arrive; never holds more than two objects in memory. Some
 * servers send a list as an object whose fields are numbers: `{"0": {…}, "1": {…}}`.
 *
 * Some servers also forget to escape a quotation mark. From there on, the scanner mistakes strings for what lies
 * between them and vice versa, until something invalid appears. It then drops that object and looks for the next one.
 */
export class JsonObjectScanner {
  readonly #onObject: (object: unknown) => void
  readonly #textOf: TextOfBytes
  /** The beginning of an object whose end hasn't arrived yet. */
  #begun: Buffer[] = []
  /** The bracket that closes the innermost object or list, 0 outside objects. `#outer` has the surrounding ones. */
  #closing = 0
  #outer: number[] = []
  #inText = false
  #escaped = false
  /** The last byte that was neither whitespace nor inside a string. */
  #previous = 0
  /** A complete object, unless what follows shows that its last bracket was inside a string. */
  #ended?: string
  /** True if a quotation mark directly follows `#ended`. */
  #isEndDoubtful = false
  /**
   * Only set after an object was dropped, until the next one is found. Contains the characters read last, as long as
   * they match `wayToNext`.
   */
  #way?: string
  /** The first and last byte outside objects, apart from whitespace, quotation marks and byte order marks. */
  #firstByte = 0
  #lastByte = 0
  /** True if the outer object's fields have names instead of numbers: then it isn't a list. */
  #hasNames = false
  /**
   * Number of bytes received since the last object ended. In a valid list, this is never much more than the size of its
   * largest object.
   */
  bytesWithoutEnd = 0

  constructor(onObject: (object: unknown) => void, textOf = textOfBytes) {
    this.#onObject = onObject
    this.#textOf = textOf
  }

  push(bytes: Uint8Array) {
    const chunk = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    this.bytesWithoutEnd += chunk.length
    for (let at = 0; at < chunk.length; )
      at = this.#way === undefined ? this.#read(chunk, at) : this.#findNext(chunk, at)
  }

  /** Call this after the last chunk. Returns whether the list was complete. */
  end(): boolean {
    this.#handOut()
    // If the last string has no end, its object is dropped.
    if (this.#inText) this.#lose()
    const [first, last] = [this.#firstByte, this.#lastByte]
    const ending = first === openObject ? /^\}"*\}["}]*$/ : /^\}[}\]"]*$/
    const isClosed = this.#way === undefined ? this.#closing === 0 : ending.test(this.#way)
    const isList = first === openObject ? last === closeObject : first === openList && last === closeList
    return isList && isClosed && !this.#hasNames
  }

  /** Reads objects, and returns where it stopped: at the end of the chunk, or at an invalid byte. */
  #read(chunk: Buffer, from: number): number {
    const outer = this.#outer
    let closing = this.#closing
    let inText = this.#inText
    let escaped = this.#escaped
    let previous = this.#previous
    let start = from
    let i = from
    for (; i < chunk.length; i++) {
      if (inText) {
        for (; i < chunk.length && (escaped || chunk[i] !== quote); i++)
          escaped = !escaped && chunk[i] === backslash
        inText = i === chunk.length
        continue
      }
      const byte = chunk[i]!
      if (byte <= 0x20) continue
      if (closing === 0) {
        if (byte === openObject && this.#firstByte !== 0) {
          this.#handOut()
          outer.push(closing)
          closing = closeObject
          start = i
        } else if (!this.#isRightBetween(byte, previous)) break
      } else if (previous === quote && !mayFollowText(byte)) break
      else if (byte === quote) inText = true
      else if (byte === openList) {
        outer.push(closing)
        closing = closeList
      } else if (byte === openObject) {
        // In an object, a comma is followed by a name, never by another object.
        if (previous === comma && closing === closeObject) break
        outer.push(closing)
        closing = closeObject
      } else if (byte === closeObject || byte === closeList) {
        if (byte !== closing) break
        closing = outer.pop()!
        if (closing === 0) {
          this.#ended = this.#textUpTo(chunk, start, i + 1)
          this.bytesWithoutEnd = chunk.length - i - 1
        }
      }
      previous = byte
    }
    this.#closing = closing
    this.#inText = inText
    this.#escaped = escaped
    this.#previous = previous
    if (closing !== 0) this.#begun.push(Buffer.from(chunk.subarray(start, i)))
    if (i < chunk.length) this.#lose()
    return i
  }

  #textUpTo(chunk: Buffer, start: number, end: number): string {
    if (!this.#begun.length) return this.#textOf(chunk, start, end)
    const json = this.#textOf(Buffer.concat([...this.#begun, chunk.subarray(start, end)]))
    this.#begun = []
    return json
  }

  #handOut() {
    const object = this.#ended !== undefined && !this.#hasNames && parsed(this.#ended)
    this.#ended = undefined
    this.#isEndDoubtful = false
    if (object) this.#onObject(object)
  }

  /**
   * Whether a byte outside objects is valid. If not, the last bracket wasn't the end of an object, but inside a string.
   */
  #isRightBetween(byte: number, previous: number): boolean {
    const isObject = this.#firstByte === openObject
    const isSeparator =
      byte === comma ||
      byte === quote ||
      byte === colon ||
      isDigit(byte) ||
      byte === (isObject ? closeObject : closeList)
    if (this.#ended !== undefined && !isSeparator) {
      const isText = previous === quote && !isObject && !this.#isEndDoubtful
      const isOtherValue = previous === (isObject ? colon : comma) && beginsOtherValue(byte)
      if (!isText && !isOtherValue) return false
      this.#handOut()
    }
    this.#isEndDoubtful ||= byte === quote && previous === closeObject
    if (byte !== quote && byte < 0x80) {
      this.#firstByte ||= byte
      this.#lastByte = byte
      this.#hasNames ||= isObject && previous === quote && isLetter(byte)
    }
    return true
  }

  /**
   * Drops the current object and looks for the next one. After an unescaped quotation mark, the separator between two
   * objects may have been read as a string, so the search begins with the last string.
   */
  #lose() {
    const last = this.#previous === quote ? Buffer.concat(this.#begun).subarray(-longestWay) : [closeObject]
    this.#way = ''
    this.#isEndDoubtful = false
    for (const byte of last) this.#follow(byte)
    this.#ended = undefined
    this.#begun = []
    this.#outer = []
    this.#closing = 0
    this.#inText = false
  }

  #findNext(chunk: Buffer, from: number): number {
    for (let i = from; i < chunk.length; i++) {
      const byte = chunk[i]!
      if (this.#way!.includes('{"') && isLetter(byte)) {
        this.#way = undefined
        this.#begun = [Buffer.from('{"')]
        this.#outer = [0]
        this.#closing = closeObject
        this.#inText = true
        this.#previous = quote
        return i
      }
      this.#follow(byte)
    }
    return chunk.length
  }

  #follow(byte: number) {
    if (byte <= 0x20) return
    if (byte !== quote) this.#lastByte = byte
    const way = this.#way + String.fromCharCode(byte)
    this.#way = wayToNext.test(way) ? way : byte === closeObject ? '}' : ''
  }
}

/** Undefined if the object can't be parsed, so that the others aren't affected. */
function parsed(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return undefined
  }
}
