/**
 * Spells words as they sound to a Spanish speaker: "kazafantasmas" and "cazafantasmas" give the same result, and so do
 * "yumanji" and "jumanji". Expects lower case without accents. There may be many words, one per line.
 */
export const soundOf = (words: string): string =>
  words
    .replace(/\bx/g, 's')
    .replace(/x/g, 'ks')
    .replace(/ph/g, 'f')
    .replace(/sch|[cs]h/g, 'x')
    .replace(/h/g, '')
    // "Espiderman" sounds like "Spiderman".
    .replace(/\be(?=s[^aeiou\n])/g, '')
    .replace(/qu(?=[ei])|q|c(?![ei])/g, 'k')
    .replace(/[cz]/g, 's')
    .replace(/gu(?=[ei])|g|(?:ll|y)(?=[aeiou])/g, 'j')
    .replace(/y/g, 'i')
    .replace(/[vw]/g, 'b')
    .replace(/(.)\1+/g, '$1')
