/**
 * How a word sounds to somebody who speaks Spanish, in small letters without accents: "kazafantasmas" is
 * "cazafantasmas", "yumanji" is "jumanji". Many words may stand in lines of one text.
 */
export const soundOf = (words: string): string =>
  words
    .replace(/\bx/g, 's')
    .replace(/x/g, 'ks')
    .replace(/ph/g, 'f')
    .replace(/sch|[cs]h/g, 'x')
    .replace(/h/g, '')
    // "Espiderman"
    .replace(/\be(?=s[^aeiou\n])/g, '')
    .replace(/qu(?=[ei])|q|c(?![ei])/g, 'k')
    .replace(/[cz]/g, 's')
    .replace(/gu(?=[ei])|g|(?:ll|y)(?=[aeiou])/g, 'j')
    .replace(/y/g, 'i')
    .replace(/[vw]/g, 'b')
    .replace(/(.)\1+/g, '$1')
