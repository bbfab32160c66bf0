import { SaxesParser } from 'saxes'
import type { GuideIndex } from './guideIndex'
import { programmeElements } from './programmeElements'
import { parseXmltvTime } from './xmltvTime'

/** Reads an XMLTV document piece by piece into the index. Answers how many programmes it held. */
export async function parseXmltv(document: AsyncIterable<string>, index: GuideIndex): Promise<number> {
  const reader = new ProgrammeReader()
  let programmes = 0
  for await (const elements of programmeElements(document)) {
    for (const element of elements) {
      const { channel, start, stop, title } = reader.read(element)
      const [startTime, stopTime] = [parseXmltvTime(start), parseXmltvTime(stop)]
      if (!channel || startTime === null || stopTime === null) continue
      index.add(channel, startTime, stopTime, title)
      programmes++
    }
  }
  index.finish()
  return programmes
}

const titleEnd = '</title>'
const bareAmpersand = /&(?!#?\w+;)/g

/** Reads each programme as a document of its own, so that a mistake in a guide costs no more than its place. */
class ProgrammeReader {
  readonly #parser = new SaxesParser({ fragment: true, position: false })
  #attributes: Record<string, string> = {}
  #title?: string
  #depth = 0
  #inTitle = false
  #isMistaken = false
  #isWhole = false

  constructor() {
    const addText = (text: string) => {
      if (this.#inTitle) this.#title += text
    }
    this.#parser.on('text', addText)
    this.#parser.on('cdata', addText)
    this.#parser.on('error', () => {
      this.#isMistaken = true
    })
    this.#parser.on('opentag', ({ name, attributes }) => {
      this.#depth++
      if (this.#depth === 1) this.#attributes = attributes as Record<string, string>
      if (this.#depth !== 2 || name !== 'title' || this.#title !== undefined) return
      this.#inTitle = true
      this.#title = ''
    })
    this.#parser.on('closetag', () => {
      this.#depth--
      if (this.#depth < 2) this.#inTitle = false
      if (this.#depth === 0) this.#isWhole = true
    })
  }

  read(element: string) {
    // The title comes first; descriptions, most of a guide, needn't be looked at.
    const end = element.indexOf(titleEnd) + titleEnd.length
    if (end < titleEnd.length || !this.#parse(`${element.slice(0, end)}</programme>`)) this.#parse(element)
    const { channel = '', start = '', stop = '' } = this.#attributes
    return { channel, start, stop, title: this.#title ?? '' }
  }

  /** False when there was no title. */
  #parse(text: string): boolean {
    if (!this.#write(text)) this.#write(text.replace(bareAmpersand, '&amp;'))
    return this.#title !== undefined
  }

  /** False when there was a mistake. The parser may wait for the end of something then, so it begins anew. */
  #write(text: string): boolean {
    this.#begin()
    this.#parser.write(text)
    const isRight = this.#isWhole && !this.#isMistaken
    if (!isRight) this.#parser.close()
    return isRight
  }

  #begin() {
    this.#attributes = {}
    this.#title = undefined
    this.#depth = 0
    this.#inTitle = this.#isMistaken = this.#isWhole = false
  }
}
