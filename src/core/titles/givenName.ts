/** Longer names are cut off here. No title has this many characters, even with everything that providers add to it. */
const longestName = 300

const references: Record<string, string | undefined> = { amp: '&', quot: '"', apos: "'", lt: '<', gt: '>' }

/**
 * Decodes character references: some lists are generated from web pages, and contain "Tom &amp; Jerry" or "Ocean&#039;s
 * Eleven".
 */
export const withoutReferences = (text: string): string =>
  text.replace(
    /&(?:([a-z]{2,4})|#(\d{2,5})|#x([\da-f]{2,4}));/gi,
    (whole, name?: string, decimal?: string, hex = '') =>
      name ? (references[name.toLowerCase()] ?? whole) : String.fromCharCode(Number(decimal ?? `0x${hex}`)),
  )

/**
 * Cleans a name from outside: removes the spaces around it and decodes character references. The name may be as long as
 * a book, so only its beginning is kept.
 */
export function givenName(text: string): string {
  const name = text.trim().slice(0, longestName)
  return name.includes('&') ? withoutReferences(name) : name
}
