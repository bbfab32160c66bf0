/**
 * How a word sounds to a Spanish speaker, in lower case without accents: "kazafantasmas" sounds like "cazafantasmas",
 * "yumanji" like "jumanji". The text may contain many words, one per line.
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
