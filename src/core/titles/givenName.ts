/** Longer than any title with all that providers write around it. */
const longestName = 300

/** A name as it comes from outside, where one may be as long as a book: nobody has to read more than its beginning. */
export const givenName = (text: string): string => text.trim().slice(0, longestName)
