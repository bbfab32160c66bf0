const opening = '<programme'
const closing = '</programme>'

/** No programme is longer than this many characters: what goes on was never closed. */
const longest = 1_000_000

/** Cuts the programme elements out of an XMLTV document, for each of its pieces those that it completes. */
export async function* programmeElements(document: AsyncIterable<string>): AsyncIterable<string[]> {
  let rest = ''
  for await (const piece of document) {
    const text = rest + piece
    const elements: string[] = []
    let from = 0
    let start = text.indexOf(opening)
    while (start >= 0) {
      const end = endOfElement(text, start)
      if (end < 0 && text.length - start < longest) break
      if (end > 0) elements.push(text.slice(start, end))
      from = end > 0 ? end : start + opening.length
      start = text.indexOf(opening, from)
    }
    // The next piece may complete an element, or the name that begins one.
    rest = text.slice(start >= 0 ? start : Math.max(from, text.length - opening.length))
    yield elements
  }
}

/** Programmes don't lie in each other, so one that was never closed ends where the next begins. */
function endOfElement(text: string, start: number): number {
  const tagEnd = text.indexOf('>', start)
  if (tagEnd > 0 && text[tagEnd - 1] === '/') return tagEnd + 1
  const next = text.indexOf(opening, start + opening.length)
  const end = text.slice(start, next < 0 ? undefined : next).indexOf(closing)
  return end < 0 ? next : start + end + closing.length
}
