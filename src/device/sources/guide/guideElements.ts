const programme = { opening: '<programme', closing: '</programme>' }
const channel = { opening: '<channel', closing: '</channel>' }

/** No element is longer than this many characters: if one seems to be, it was never closed. */
const longest = 1_000_000

/** Yields, for each chunk of an XMLTV document, the channel and programme elements that the chunk completes. */
export async function* guideElements(document: AsyncIterable<string>): AsyncIterable<string[]> {
  let rest = ''
  for await (const piece of document) {
    const text = rest + piece
    const elements: string[] = []
    let from = 0
    let start = nextStart(text, from)
    while (start >= 0) {
      const end = endOfElement(text, start)
      if (end < 0 && text.length - start < longest) break
      if (end > 0) elements.push(text.slice(start, end))
      from = end > 0 ? end : start + 1
      start = nextStart(text, from)
    }
    // The next piece may complete an element, or the tag name that starts one.
    rest = text.slice(start >= 0 ? start : Math.max(from, text.length - programme.opening.length))
    yield elements
  }
}

/** Where the next element starts, or -1. Checks each "<" in turn, because the first is usually the start. */
function nextStart(text: string, from: number): number {
  for (let start = text.indexOf('<', from); start >= 0; start = text.indexOf('<', start + 1)) {
    if (text.startsWith(programme.opening, start) || text.startsWith(channel.opening, start)) return start
  }
  return -1
}

/**
 * Where an element ends; -1 if its end hasn't arrived. Elements aren't nested, so one that was never closed ends where
 * the next begins.
 */
function endOfElement(text: string, start: number): number {
  const tagEnd = text.indexOf('>', start)
  if (tagEnd > 0 && text[tagEnd - 1] === '/') return tagEnd + 1
  const isChannel = text.startsWith(channel.opening, start)
  const { closing } = isChannel ? channel : programme
  const next = isChannel ? nextStart(text, start + 1) : text.indexOf(programme.opening, start + 1)
  const end = text.slice(start, next < 0 ? undefined : next).indexOf(closing)
  return end < 0 ? next : start + end + closing.length
}
