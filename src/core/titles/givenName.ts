/** Longer than any title, including everything that providers add around it. */
const longestName = 300

const references: Record<string, string | undefined> = { amp: '&', quot: '"', apos: "'", lt: '<', gt: '>' }

/** Some lists are generated from web pages: "Tom &amp; Jerry", "Ocean&#039;s Eleven". */
export const withoutReferences = (text: string): string =>
  text.replace(
    /&(?:([a-z]{2,4})|#(\d{2,5})|#x([\da-f]{2,4}));/gi,
    (whole, name?: string, decimal?: string, hex = '') =>
      name ? (references[name.toLowerCase()] ?? whole) : String.fromCharCode(Number(decimal ?? `0x${hex}`)),
  )

/** A name from outside, without the spaces around it. It may be as long as a book, so only its beginning is kept. */
export function givenName(text: string): string {
  const name = text.trim().slice(0, longestName)
  return name.includes('&') ? withoutReferences(name) : name
}
